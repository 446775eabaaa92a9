/*
 * Drives followRemoteControl with key presses in a browser and checks which control has the focus
 * afterwards. Before each test, a page with a field, a checkbox, a long text and an inert button
 * is shown and the navigation starts; several tests then show other content while it keeps
 * running. Focus that moves because the page changed is polled for, since it comes after a
 * timeout, whereas an arrow key moves it while the key is handled.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { BannerQueue } from '../banners/banner-queue.ts'
import { Card } from '../controls/card.tsx'
import { texts } from '../gallery/texts.ts'
import { TextField } from '../input/text-field.tsx'
import { ListRow } from '../lists/list-row.tsx'
import { LumiraApp } from '../shell/lumira-app.tsx'
import { show } from '../testing/show.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { followRemoteControl } from './remote-control.ts'

beforeEach(async () => {
  show(
    <>
      <button type="button">Back</button>
      <div id="page" style={{ height: 200, overflow: 'auto' }}>
        <input aria-label="Name" defaultValue="ab" />
        <label style={{ display: 'block' }}>
          <input type="checkbox" /> IPv6
        </label>
        <p style={{ height: 1500 }}>Much to read</p>
        <button type="button">Accept</button>
      </div>
      <div inert>
        <button type="button">Covered</button>
      </div>
      <button type="button">Home</button>
    </>,
  )
  onTestFinished(followRemoteControl())
  await expect.poll(focused).toBe('Back')
})

/**
 * A checkbox has no text of its own, so the text of its label stands for it.
 */
const focused = () => {
  const element = document.activeElement as HTMLElement
  return element.ariaLabel ?? element.closest('label')?.textContent.trim() ?? element.textContent
}

const press = async (...keys: string[]) => {
  for (const key of keys) await userEvent.keyboard(`{${key}}`)
}

test('a text field keeps the arrows until its end', async () => {
  await press('ArrowDown')
  expect(focused()).toBe('Name')
  ;(document.activeElement as HTMLInputElement).setSelectionRange(1, 1)
  await press('ArrowLeft')
  expect((document.activeElement as HTMLInputElement).selectionStart).toBe(0)
  // Up leaves a one-line field wherever its caret is; only left and right depend on the caret.
  await press('ArrowUp')
  expect(focused()).toBe('Back')
})

test('the key to select switches what others click', async () => {
  await press('ArrowDown', 'ArrowDown')
  expect(focused()).toBe('IPv6')
  await press('Enter')
  expect(document.querySelector<HTMLInputElement>('[type=checkbox]')?.checked).toBe(true)
})

test('ticking a checkbox does not submit its form', async () => {
  const submit = vi.fn((event: { preventDefault(): void }) => event.preventDefault())
  show(
    <form onSubmit={submit}>
      <input type="checkbox" aria-label="Terms" />
      <button type="submit">Send</button>
    </form>,
  )
  await expect.poll(focused).toBe('Terms')
  await press('Enter')
  expect(document.querySelector('input')!.checked).toBe(true)
  expect(submit).not.toHaveBeenCalled()
})

test('what lies between two controls is scrolled, not skipped', async () => {
  const page = document.querySelector('#page')!
  // A scroll may still be running when its last position shows, and would then disturb the jumps below.
  const scrolled = new Promise((resolve) => page.addEventListener('scrollend', resolve))
  await press('ArrowDown', 'ArrowDown', 'ArrowDown')
  expect(focused()).toBe('IPv6')
  await scrolled
  // Accept was still too far below to count as near, so the third press scrolled by half of the
  // 200px height instead.
  expect(page.scrollTop).toBe(100)
  page.scrollTop = 1300
  await press('ArrowDown')
  expect(focused()).toBe('Accept')
  // The browser clamps this to the end. With nothing left to scroll below, the search widens to
  // controls outside the scroller, where the inert Covered is left out.
  page.scrollTop = 1e6
  await press('ArrowDown')
  expect(focused()).toBe('Home')
})

test('presses that outrun the scrolling all count, and a banner hides no way', async () => {
  const banner = document.body.appendChild(document.createElement('p'))
  onTestFinished(() => banner.remove())
  Object.assign(banner.style, { position: 'fixed', inset: '0', margin: '0' })
  const pressAtOnce = (key: string, times: number) => {
    // Sent in one go, so no smooth scroll can advance between presses: each press first completes
    // the scroll before it. Twenty is more than the way needs, and the surplus must leave the
    // focus on the last control.
    for (let time = 0; time < times; time++) dispatchEvent(new KeyboardEvent('keydown', { key }))
  }
  pressAtOnce('ArrowDown', 20)
  expect(focused()).toBe('Home')
  pressAtOnce('ArrowUp', 20)
  expect(focused()).toBe('Back')
})

test('a control that goes leaves the focus to another', async () => {
  await press('ArrowDown')
  // The field can't keep the focus in an inert parent. The observer watches this attribute, and
  // the first control still available is Back.
  document.activeElement!.parentElement!.inert = true
  await expect.poll(focused).toBe('Back')
})

test('the first control is found when it comes late, and Tab goes on from it', async () => {
  show(<p>Starting</p>)
  await expect.poll(() => document.activeElement).toBe(document.body)
  // Lets landings that are already waiting run out, so that it is the arrival of the form that
  // brings the focus to Back.
  await new Promise((resolve) => setTimeout(resolve))
  showForm()
  await expect.poll(focused).toBe('Back')
  await press('Tab')
  expect(focused()).toBe('Address')
})

test('arrows reach choices that lie below their labels, also beyond the end of a row', async () => {
  const names = ['Asia', 'Europe', 'America']
  // Three columns of 120px need 360px, so the middle of America, at about 300px, lies outside the
  // 250px row. It is still a candidate because it is in the same sideways scroller as the focus.
  show(
    <div style={{ display: 'flex', width: 250, overflow: 'auto' }}>
      {names.map((name) => (
        <label key={name} style={{ display: 'grid', flex: '0 0 120px' }}>
          <input type="radio" name="region" />
          <span style={{ position: 'relative', marginTop: -20, padding: 20 }}>{name}</span>
        </label>
      ))}
    </div>,
  )
  await expect.poll(focused).toBe('Asia')
  await press('ArrowRight', 'ArrowRight')
  // No radio is checked, because the default action of the arrow, which would select the next one,
  // is prevented.
  expect([focused(), document.querySelector(':checked')]).toEqual(['America', null])
})

test('no row is skipped for a button further down, and a card lets the arrows in', async () => {
  const button = (name: string) => (
    <button type="button" style={{ position: 'relative', zIndex: 2, float: 'right' }}>
      {name}
    </button>
  )
  show(
    <>
      <ListRow title="Theme" trailing={button('Dark')} />
      <ListRow title="About" onTap={() => {}} />
      <Card onPressed={() => {}} button={{ 'aria-label': 'Offer' }}>
        {button('Close')}
      </Card>
    </>,
  )
  await expect.poll(focused).toBe('Dark')
  const way = []
  // Down compares whole rows, so About comes before anything in the card. For left and right the
  // card counts as its start edge, with no width: in a card from 0 to 300, a Close button centred
  // at 270 is ahead of 0, but would not be ahead of 300.
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowRight', 'ArrowLeft']) {
    await press(key)
    way.push(focused())
  }
  expect(way).toEqual(['About', 'Offer', 'Close', 'Offer'])
})

function showForm(isBusy = false) {
  show(
    <form style={{ display: 'flex' }} onSubmit={(event) => event.preventDefault()}>
      <button type="button">Back</button>
      <TextField aria-label="Address" type="email" value="a@b" onChange={() => {}} />
      <button type="submit" disabled={isBusy}>
        Send
      </button>
    </form>,
  )
}

test('a field is passed without the keyboard, which the key to select raises', async () => {
  const { virtualKeyboard } = navigator as unknown as { virtualKeyboard: { show(): void } }
  const raise = vi.spyOn(virtualKeyboard, 'show')
  const submit = vi.fn()
  showForm()
  document.forms[0]!.addEventListener('submit', submit)
  await expect.poll(focused).toBe('Back')
  await press('ArrowRight')
  // The policy is set as the field gets the focus by key, which keeps the keyboard closed on the
  // way through.
  expect(document.activeElement!.getAttribute('virtualkeyboardpolicy')).toBe('manual')
  await press('Enter')
  // The first Enter is used up by raising the keyboard and never reaches the form. The next one
  // finds the keyboard already requested, so it submits.
  expect([raise.mock.calls.length, submit.mock.calls.length]).toEqual([1, 0])
  await press('Enter', 'ArrowRight')
  expect([submit.mock.calls.length, focused()]).toEqual([1, 'Send'])
})

test('a disabled control is reached, and one keeps the focus while it is busy', async () => {
  showForm(true)
  await expect.poll(focused).toBe('Back')
  await press('ArrowRight', 'ArrowRight')
  // A disabled button can't have the focus itself, so the state is read from whatever element
  // holds it.
  expect([focused(), document.activeElement!.ariaDisabled]).toEqual(['Send', 'true'])
  showForm(false)
  // Once enabled, the button itself has to take the focus over.
  await expect.poll(() => document.activeElement).toBe(document.querySelector('[type=submit]'))
  showForm(true)
  // Back is the first enabled control, yet the focus must stay with Send: landOnControl prefers
  // the control that has just lost it by being disabled.
  await expect.poll(() => document.activeElement!.ariaDisabled).toBe('true')
  await press('ArrowLeft')
  expect(focused()).toBe('Address')
})

test('a floating keyboard gets the lower half, and the field stays in view', async () => {
  const app = (keyboardFloating: boolean) => (
    <LumiraApp
      theme={defaultTheme()}
      texts={texts}
      banners={new BannerQueue()}
      isMobile
      remoteFocus
      keyboardFloating={keyboardFloating}
    >
      <div style={{ height: '100%', overflow: 'auto' }}>
        <input style={{ margin: '80vh 0' }} />
      </div>
    </LumiraApp>
  )
  show(app(false))
  const field = document.querySelector('input')!
  field.focus()
  show(app(true))
  // The field is scrolled no further than needed, with a margin of 20px, so its bottom ends 20px
  // above the middle of the window. A precision of -0.5 allows a difference of about 1.6px.
  await expect
    .poll(() => field.getBoundingClientRect().bottom)
    .toBeCloseTo(innerHeight / 2 - 20, -0.5)
  show(app(false))
  await expect.poll(() => field.parentElement!.clientHeight).toBe(innerHeight)
})
