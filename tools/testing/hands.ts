import type { Locator } from 'playwright-core'
import { pause } from '../../app/common/tasks/pause.ts'

/** How a person focuses and uses controls: by mouse, keyboard or remote control. */
export interface Hands {
  /** Moves the focus to the control. */
  reach(control: Locator): Promise<void>
  press(control: Locator): Promise<void>
  choose(radio: Locator): Promise<void>
}

export const mouse: Hands = {
  reach: (control) => control.focus(),
  async press(control) {
    // Scrolls to the control, which may still be moving.
    await control.click({ trial: true })
    const { x = 0, y = 0, width = 0, height = 0 } = (await control.boundingBox()) ?? {}
    const place = { x: x + width / 2, y: y + height / 2 }
    if (Math.hypot(place.x - latest.x, place.y - latest.y) <= 32) await outwait(latest.time)
    await control.click()
    latest = { ...place, time: Date.now() }
  },
  choose: (radio) => radio.locator('xpath=ancestor::label').click(),
}

let latest = { x: 0, y: 0, time: 0 }

/** The app treats two presses near each other, or of Enter, within 350 ms after the first was answered as a double press. */
const outwait = (time: number) => pause(Math.max(0, time + 500 - Date.now()))

export const keyboard: Hands = {
  reach: (control) => steer(control, tabTowards),
  async press(control) {
    await keyboard.reach(control)
    const isTicked = (await control.getAttribute('type')) === 'checkbox'
    await pressKey(control, isTicked ? 'Space' : 'Enter')
  },
  async choose(radio) {
    // Of a radio group, Tab only focuses the checked option.
    await keyboard.reach(radio.locator('xpath=ancestor::*[@role="radiogroup"]').locator(':checked'))
    await steer(radio, () => ['ArrowRight'])
  },
}

/** The four arrow keys and Enter, as on a television's remote control. */
export const remoteControl: Hands = {
  reach: (control) => steer(control, arrowsTowards),
  async press(control) {
    await remoteControl.reach(control)
    await pressKey(control, 'Enter')
  },
  choose: (radio) => remoteControl.press(radio),
}

async function pressKey(control: Locator, key: string): Promise<void> {
  await outwait(latestKeyTime)
  await control.page().keyboard.press(key)
  latestKeyTime = Date.now()
}

let latestKeyTime = 0

/**
 * Presses keys until the control has the focus. `keysTowards` runs in the page and returns keys, the best first: the next
 * one is tried whenever the focus comes back to where it was.
 */
async function steer(control: Locator, keysTowards: (control: Element) => string[]): Promise<void> {
  const page = control.page()
  const usable = control.and(page.locator(':not(:disabled, [aria-disabled=true], [inert] *)'))
  await using target = await usable.elementHandle()
  const visits = new Map<string, number>()
  for (let presses = 0; presses < 200; presses++) {
    const [place, keys] = await Promise.all([
      target.evaluate(whereIsFocus),
      target.evaluate(keysTowards),
    ])
    if (place === null) return
    const visit = visits.get(place) ?? 0
    visits.set(place, visit + 1)
    await page.keyboard.press(keys[visit % keys.length]!)
  }
  throw new Error(`No keys lead to ${String(control)}, only to\n${[...visits.keys()].join('\n')}`)
}

function tabTowards(control: Element): string[] {
  const position = document.activeElement!.compareDocumentPosition(control)
  return [position & Node.DOCUMENT_POSITION_PRECEDING ? 'Shift+Tab' : 'Tab']
}

function arrowsTowards(control: Element): string[] {
  const [from, to] = [document.activeElement!, control].map((each) =>
    (each.closest('label') ?? each).getBoundingClientRect(),
  ) as [DOMRect, DOMRect]
  const gaps = {
    ArrowDown: to.top - from.bottom,
    ArrowUp: from.top - to.bottom,
    ArrowRight: to.left - from.right,
    ArrowLeft: from.left - to.right,
  }
  return Object.entries(gaps)
    .sort(([, a], [, b]) => b - a)
    .map(([key]) => key)
}

/** Describes the focused element, to recognise it again; null when it is the control. */
function whereIsFocus(control: Element): string | null {
  const focused = document.activeElement!
  if (focused === control) return null
  const { x, y } = focused.getBoundingClientRect()
  // A row's button has no text; the row has it.
  const name = focused.ariaLabel ?? (focused.textContent || focused.parentElement!.textContent)
  const caret = (focused as HTMLInputElement).selectionStart ?? ''
  return `${name.slice(0, 40)} ${x},${y} ${caret}`
}
