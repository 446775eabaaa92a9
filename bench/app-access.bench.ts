// The page of app access with 2,000 installed apps beside 20: from the press on its row until it shows them.

import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { runApp } from '../tools/running-app.ts'
import { median } from './measuring/figures.ts'

await using cleanUp = new AsyncDisposableStack()
const { page, app, folder } = await runApp(cleanUp, 'demo')

const machines = [20, 2000].map((count) => ({ apps: install(count), times: [] as number[] }))
for (let round = 0; round < 3; round++)
  for (const { apps, times } of machines) times.push(await open(apps))
const [few = 0, many = 0] = machines.map(({ times }) => median(times))
console.log(
  `until the rows show: ${few.toFixed()} ms with 20 apps, ${many.toFixed()} ms with 2,000 (ratio ${(many / few).toFixed(2)})`,
)

/** Installs apps, and returns their data folder. Most of a real entry is translations, so these have some too. */
function install(count: number): string {
  const data = join(folder, String(count))
  mkdirSync(join(data, 'applications'), { recursive: true })
  const translations = 'Comment[xx]=What the app is for, in another language\n'.repeat(100)
  for (let number = 0; number < count; number++) {
    const entry = `[Desktop Entry]\nName=App ${number}\n${translations}Icon=app\nType=Application`
    writeFileSync(join(data, 'applications', `org.example.App${number}.desktop`), entry)
  }
  return data
}

/** Opens the page of app access after a reload, so that no app is known yet. Returns the milliseconds. */
async function open(apps: string): Promise<number> {
  process.env.XDG_DATA_HOME = process.env.XDG_DATA_DIRS = apps
  await page.reload()
  await app.goTo('Me')
  await app.press('Advanced settings')
  await page.waitForTimeout(1000)
  return await app.button('App access control').evaluate(async (row: HTMLElement) => {
    const start = performance.now()
    row.click()
    while (!row.ownerDocument.querySelector('.packages .list-row'))
      await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })
}
