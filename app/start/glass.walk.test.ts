/*
 * Walks through the app in a browser and checks that the glass renderer's script is fetched, and
 * its element drawn, only after the stored preferences ask for it.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

test('glass is loaded and shown only when the stored setting asks for it', async () => {
  const { page, app, dataFolder, restart } = await walk({ as: 'demo' })
  const glass = async () => ({
    shown: (await page.locator('.glass').count()) > 0,
    loaded: await page.evaluate(
      `performance.getEntriesByType('resource').some(({ name }) => name.includes('/renderer-'))`,
    ),
  })
  await app.openLines()
  expect(await glass()).toEqual({ shown: false, loaded: false })

  await restart(() => {
    // `config` is a JSON string within the JSON file, so it is parsed and written as a layer of
    // its own.
    const file = join(dataFolder, 'preferences.json')
    const preferences = JSON.parse(readFileSync(file, 'utf8')) as { config: string }
    const config = { ...JSON.parse(preferences.config), themeProps: { liquidGlass: 'ultra' } }
    writeFileSync(file, JSON.stringify({ ...preferences, config: JSON.stringify(config) }))
  })
  await app.openLines()
  // Glass may appear some time after the lines, so both values are read again until they are true.
  await expect.poll(glass).toEqual({ shown: true, loaded: true })
})
