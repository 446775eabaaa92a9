/*
 * Walks through the whole app in a browser to check that layout changes, dialogs and reloads don't
 * cost the person their focus, input or connection. Each test starts its own app with `walk`,
 * mostly steers it by the keyboard, and after a step asks `hasFocus` where the focus went.
 * `barriersOf` looks for accessibility problems along the way, and `sectionsOf` reads how the
 * account page is split into halves.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { barriersOf } from '../../tools/testing/accessibility.ts'
import { walk } from '../../tools/testing/walk.ts'

/**
 * Also true if the focus is on something inside the element, so it suits whole pages and tabs. It
 * polls because the focus may move only after the action has finished.
 */
const hasFocus = (control: Locator) =>
  expect.poll(() => control.evaluate((element) => element.matches(':focus-within'))).toBe(true)

/**
 * One list of headings for each half, in document order, so a section that moves to the other half
 * changes the result.
 */
async function sectionsOf(page: Page): Promise<string[][]> {
  const halves = await page.locator('.half').all()
  return await Promise.all(halves.map((half) => half.locator('section > h2').allTextContents()))
}

test('on a phone, the keyboard never loses its place', async () => {
  // Animations have to run here, or the mascot would have none to be found paused later.
  const { page, app } = await walk({ reducedMotion: 'no-preference' })
  expect(await barriersOf(page)).toEqual([])
  await app.signIn()
  await hasFocus(page.getByRole('main'))

  await app.button(/^Current line/).press('Enter')
  await page.getByRole('button', { name: 'Delay test', disabled: false }).press('Enter')
  // The button is disabled while the test runs, and must not lose the focus because of that.
  await page.getByRole('button', { name: 'Delay test', disabled: true }).waitFor()
  expect(await barriersOf(page)).toEqual([])
  await hasFocus(app.button('Delay test'))
  await app.back()
  await hasFocus(app.button(/^Current line/))

  await app.goTo('Me')
  // The mascot is in the Connect tab, which is hidden now but still mounted, so its animation
  // should rest. Until there is an animation, the value is undefined and the poll goes on.
  await expect
    .poll(() =>
      page.locator('.pebbo-mascot .actor').evaluate((actor) => actor.getAnimations()[0]?.playState),
    )
    .toBe('paused')
  await app.button('Domain routing').press('Enter')
  await app.button('Add domain').press('Enter')
  await app.fill('Domain', 'shop.test')
  await page.keyboard.press('Enter')
  await app.sees('shop.test')
  await page.getByRole('dialog', { name: 'Add domain' }).waitFor({ state: 'detached' })
  await hasFocus(app.button('Add domain'))
  await app.button('shop.test').press('Space')
  await app.button('Delete').press('Enter')
  await app.seesNo('shop.test')
  // The row that opened the dialog was deleted, so the focus can't return to it and goes to the
  // button that remains.
  await hasFocus(app.button('Add domain'))
  await app.back()
  await hasFocus(app.button('Domain routing'))

  expect(await barriersOf(page)).toEqual([])
  expect(await sectionsOf(page)).toEqual([
    ['Account', 'Connect', 'Notifications'],
    ['General', 'Customer support'],
  ])
  await app.button('Sign out').press('Enter')
  // Signing out removes the focused button itself, so the focus has to land on another one.
  await hasFocus(app.button('About Torvane VPN'))
})

test('in a wide window, the focus follows the person into a tab', async () => {
  const { page, app } = await walk({ as: 'demo', viewport: { width: 1280, height: 800 } })
  await app.button(/^Current line/).press('Enter')
  // In a wide window the lines are a tab of their own, not a page opened over Connect. The search
  // box identifies that tab.
  await hasFocus(page.locator('.tab', { has: page.getByRole('searchbox') }))

  await app.goTo('Me')
  await app.sees('Remaining data')
  // The person moved by the navigation bar, so the focus stays there instead of jumping into the
  // tab.
  await hasFocus(page.getByRole('navigation'))
  expect(await barriersOf(page)).toEqual([])
  expect(await sectionsOf(page)).toEqual([
    ['Account', 'Notifications'],
    ['Connect', 'General', 'Customer support'],
  ])

  await app.button('Proxy chain').press('Enter')
  await app.button('Exit proxy').press('Enter')
  await app.fill('Host', 'exit.test')
  await app.press('Save')
  // Only the host was entered, so the port 1080 is the one that the form supplies.
  await app.sees('exit.test:1080')
  await hasFocus(app.button('Exit proxy'))
})

test('a window that gets narrow and wide again loses nothing: no search, no place in a page, no focus', async () => {
  const { page, app } = await walk({ as: 'demo', viewport: { width: 700, height: 480 } })
  // Waits until the app has switched its layout, as the checks would otherwise look at the old
  // one. The switch is at 600: a width of 500 waits for `data-mobile=true`, and 700 for false.
  const resize = async (width: number) => {
    await page.setViewportSize({ width, height: 480 })
    await page
      .locator(`.navigator[data-mobile=${width <= 600}]`)
      .first()
      .waitFor()
  }
  await app.press('Locations')
  await page.getByRole('searchbox').fill('Osa')
  await app.goTo('Me')
  await resize(500)
  await hasFocus(app.tab('Me'))
  await resize(700)
  await hasFocus(app.tab('Me'))

  await app.button('Advanced settings').press('Enter')
  await app.button(/^App access/).focus()
  await resize(500)
  await hasFocus(app.button(/^App access/))
  // On a phone, an open page covers the navigation bar.
  await page.getByRole('navigation').waitFor({ state: 'hidden' })
  await app.back()
  await hasFocus(app.button('Advanced settings'))
  // The window is 480 high, so a smaller y means that the button isn't below the visible part: the
  // page kept its place.
  expect((await app.button('Advanced settings').boundingBox())!.y).toBeLessThan(480)
  await resize(700)
  await hasFocus(app.button('Advanced settings'))

  // A phone has no tab for the store.
  await app.goTo('Store')
  await app.press('Orders')
  // This button disappears in the narrow layout, so the focus has to move to the open page, which
  // stays although its tab doesn't exist there.
  await app.tab('Store').focus()
  await resize(500)
  await hasFocus(page.locator('.card-page', { has: page.getByRole('heading', { name: 'Orders' }) }))
  await app.back()
  // With its last open page closed, the store has nothing to keep it on a phone, and the first tab
  // takes over.
  await hasFocus(page.locator('.tab', { has: app.button(/^Current line/) }))

  await resize(700)
  await app.press('Locations')
  // The search typed at the beginning has outlived each resize and change of tab.
  expect(await page.getByRole('searchbox').inputValue()).toBe('Osa')
})

test('a connection that continues after a reload is shown as on, even while the service can’t be reached', async () => {
  const { page, app, service } = await walk({ as: 'demo' })
  await app.connect()
  // Ten failures are queued before the reload, so that repeated requests fail as well and not just
  // the first.
  for (let attempt = 0; attempt < 10; attempt++) void service.next('GET user/getSubscribe').fail()
  await page.reload()
  await app.button('Retry').waitFor()
  await app.connected().waitFor()
  // The line is shown although the subscription can't be fetched, because an existing connection
  // counts while the plan is unknown.
  await app.button(/^Current line: Automatic/).waitFor()
  await app.goTo('Me')
  await app.press('Advanced settings')
  await page.getByRole('heading', { name: 'Unable to contact the platform' }).waitFor()
})
