import { expect, test } from 'vitest'
import { walk } from '../../../tools/testing/walk.ts'

// Tested in the built app, because its style sheets differ from those in the kit's own tests.
test('the back button stays in its place while a mouse draws its page away', async () => {
  const { page, app } = await walk({ reducedMotion: 'no-preference' })
  await app.goTo('Me')
  await app.press(/^About/)
  const card = page.locator('.card-page')
  await page.locator('.card-page.at-rest').waitFor()
  const left = async () => Math.round((await app.button('Back').boundingBox())!.x)
  await expect.poll(left).toBe(16)

  await page.mouse.move(8, 300)
  await page.mouse.down()
  await page.mouse.move(308, 300, { steps: 3 })
  await expect.poll(async () => (await card.boundingBox())?.x).toBeCloseTo(200)
  expect(await left()).toBe(16)
})
