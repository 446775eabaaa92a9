// Takes the picture of the README: a few real screens of the demo account, side by side.
import { runApp } from './running-app.ts'

// Undone when the script ends, even if a step throws.
await using cleanUp = new AsyncDisposableStack()
const { browser, page, app } = await runApp(cleanUp, 'demo', {
  viewport: { width: 390, height: 780 },
  deviceScaleFactor: 2,
  reducedMotion: 'reduce',
})
const screens: string[] = []
const take = async (colorScheme: 'light' | 'dark') => {
  await page.emulateMedia({ colorScheme })
  // In the corner, the pointer leaves no control looking hovered.
  await page.mouse.move(0, 0)
  await page.waitForTimeout(1500)
  screens.push((await page.screenshot()).toString('base64'))
}

await app.connect()
await take('light')
await app.openLines()
await app.sees('Failed')
await take('dark')
await app.back()
await app.goTo('Me')
await take('light')
await app.press('Store')
await take('dark')

const sheet = await browser.newPage()
// The body is as wide as its content: four pictures of 273, three gaps of 16 and a padding of 1 on
// both sides make 1142 pixels. The padding leaves room for the outline, which takes up no space
// itself.
await sheet.setContent(`
  <!doctype html>
  <style>
    body { display: flex; align-items: start; gap: 16px; width: max-content; margin: 0; padding: 1px }
    img { width: 273px; border-radius: 22px; outline: 1px solid #8886 }
  </style>
  ${screens.map((screen) => `<img src="data:image/png;base64,${screen}">`).join('')}`)
await sheet.locator('body').screenshot({ path: 'docs/screens.png', omitBackground: true })
console.log('docs/screens.png')
