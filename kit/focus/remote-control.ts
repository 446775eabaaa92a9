import { scrollerAround } from '../gestures/scroller-around.ts'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import { measureAtRest } from '../routes/measure-at-rest.ts'
import { isSelectKey } from './focus-moved-by-key.ts'
import { isTextField } from './is-text-field.ts'
import { type Direction, nearestInDirection } from './nearest-in-direction.ts'
import { holdKeyboard } from './remote-keyboard.ts'
import { controlOf, focusControl, shapeOf } from './stand-in.ts'

/**
 * Spatial navigation, until the function it returns is called: an arrow key moves the focus to the next control in its
 * direction. The focus always is on a control, so a remote control is enough.
 */
export function followRemoteControl(): () => void {
  const listening = new AbortController()
  const land = () => queueMicrotask(() => landOnControl())
  // Deferred: the focus passes the body on its way to another control, and the page may move it by itself.
  const landLater = (left?: EventTarget | null) =>
    setTimeout(() => listening.signal.aborted || landOnControl(left))
  const letKeyboardGo = holdKeyboard()
  addEventListener('keydown', takeKey, listening)
  addEventListener('focusin', land, listening)
  addEventListener('focusout', ({ target }) => landLater(target), listening)
  // A page's controls may be rendered later than the page, and those of the first page always are.
  const changes = new MutationObserver(() => landLater())
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['inert'] })
  land()
  return () => {
    listening.abort()
    changes.disconnect()
    letKeyboardGo()
  }
}

const controls = 'a[href], button, input, select, textarea, iframe, [tabindex]:not([tabindex="-1"])'

const directions: Record<string, Direction> = {
  ArrowUp: 'up',
  ArrowRight: 'right',
  ArrowDown: 'down',
  ArrowLeft: 'left',
}

function takeKey(event: KeyboardEvent): void {
  const focused = controlOf(document.activeElement as HTMLElement)
  // Whatever has handled the key already, such as a menu, moves the focus by itself.
  if (event.defaultPrevented) return
  const direction = directions[event.key]
  const isClicked =
    event.key === 'Select'
      ? !isTextField(focused)
      : focused.matches('[type=checkbox], [type=radio]')
  if (isSelectKey(event) && isClicked) {
    // Enter on a checkbox would also submit its form.
    event.preventDefault()
    focused.click()
  }
  if (!direction || usesArrow(focused, direction)) return
  event.preventDefault()
  if (landOnControl()) return
  // Measured as if all page transitions had ended, so that quick presses lead to the same control as slow ones.
  finishScrolling?.()
  measureAtRest(() => move(focused, direction))
}

/** Whether the focused control needs the arrow key itself, as a text field does until its caret is at the end. */
function usesArrow(focused: HTMLElement, direction: Direction): boolean {
  if (focused.matches(':disabled')) return false
  if (!isTextField(focused)) return isAside(direction) && focused.matches('[type=range]')
  const { selectionStart, selectionEnd, value } = focused
  if (!isAside(direction) && focused instanceof HTMLInputElement) return false
  // Some input types, such as "number", don't expose their caret.
  if (selectionStart === null) return value !== ''
  if (selectionStart !== selectionEnd) return true
  const isBack =
    direction === 'up' || direction === (focused.matches(':dir(rtl)') ? 'right' : 'left')
  return isBack ? selectionStart > 0 : selectionStart < value.length
}

/** Focuses the next control within the scroller around, or scrolls on. Outside of it, only visible controls count. */
function move(focused: HTMLElement, direction: Direction): void {
  const others = controlsIn(document.body).filter((control) => control !== focused)
  const scroller = scrollerToward(focused, direction)
  const row = scrollerAround(focused, 'x', document.body)
  const candidates = scroller
    ? others.filter((control) => scroller.contains(control) && isNear(control))
    : others.filter((control) => row?.contains(control) || isOnScreen(control))
  // Up and down stay in a page for as long as it has more controls.
  const page = isAside(direction) ? null : focused.closest('.route')
  const own = candidates.filter((control) => page?.contains(control))
  const next = nearest(focused, own, direction) ?? nearest(focused, candidates, direction)
  if (next) goTo(next)
  else scroll(scroller ?? firstScroller(direction), direction)
}

function goTo(control: HTMLElement): void {
  focusControl(control)
  // While it handles a key event, Firefox can't focus an iframe of another origin.
  if (control.matches('iframe') && document.activeElement !== control)
    setTimeout(focusControl, 0, control)
  shapeOf(control).scrollIntoView({ block: 'nearest', inline: 'nearest' })
}

function nearest<Item extends Element>(from: Element, items: Item[], direction: Direction) {
  const areas = items.map((item) => {
    const { left, top, right, bottom } = areaOf(item, direction)
    return { left, top, right, bottom, item }
  })
  return nearestInDirection(areaOf(from, direction), areas, direction)?.item
}

/** For up and down, the whole row or field of a control. For left and right, the start edge of a card with buttons. */
function areaOf(control: Element, direction: Direction): DOMRect {
  const row = isAside(direction) ? null : control.closest('.list-row, .input-decorator')
  const area = (row ?? shapeOf(control)).getBoundingClientRect()
  if (!isAside(direction) || !control.matches('.card-button:has(~ button, ~ * button)')) return area
  return new DOMRect(control.matches(':dir(rtl)') ? area.right : area.left, area.y, 0, area.height)
}

function isAside(direction: Direction): boolean {
  return direction === 'left' || direction === 'right'
}

function controlsIn(place: Element): HTMLElement[] {
  return [...place.querySelectorAll<HTMLElement>(controls)].filter(
    (control) =>
      control.tabIndex >= 0 &&
      !control.matches('[inert] *') &&
      control.checkVisibility({ visibilityProperty: true }),
  )
}

/** Whether a control is at most half a window away, so that the focus doesn't skip what lies between. */
function isNear(control: Element): boolean {
  const { top, bottom } = control.getBoundingClientRect()
  return bottom > -innerHeight / 2 && top < innerHeight * 1.5
}

/** Whether a control isn't scrolled out of view. One that is covered for a moment, as by a banner, counts. */
function isOnScreen(control: Element): boolean {
  const { left, top, width, height } = shapeOf(control).getBoundingClientRect()
  const [x, y] = [left + width / 2, top + height / 2]
  return (['x', 'y'] as const).every((axis) => {
    const view = scrollerAround(control, axis, document.body)?.getBoundingClientRect()
    return !view || (x >= view.left && x <= view.right && y >= view.top && y <= view.bottom)
  })
}

function scrollerToward(focused: Element, direction: Direction): Element | undefined {
  let element: Element | null = focused
  while (element && !canScroll(element, direction)) element = element.parentElement
  return element ?? undefined
}

/** The scroller to use when the focus is outside of a page that has only text. */
function firstScroller(direction: Direction): Element | undefined {
  const elements = [...document.querySelectorAll('*')]
  return elements.find((element) => canScroll(element, direction) && !element.closest('[inert]'))
}

function canScroll(element: Element, direction: Direction): boolean {
  const { scrollTop, clientHeight, scrollHeight } = element
  const rest = direction === 'down' ? scrollHeight - clientHeight - scrollTop : scrollTop
  if (rest < 1 || isAside(direction)) return false
  const isPage = element === document.scrollingElement
  return isPage || /auto|scroll/.test(getComputedStyle(element).overflowY)
}

/** Completes the smooth scroll of the last arrow key at once, if it is still running. */
let finishScrolling: (() => void) | undefined

function scroll(scroller: Element | undefined, direction: Direction): void {
  if (!scroller) return
  const { scrollTop: start, clientHeight } = scroller
  const top = start + (direction === 'down' ? clientHeight : -clientHeight) / 2
  scroller.scrollTo({ top, behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  finishScrolling = () => {
    finishScrolling = undefined
    const progress = (scroller.scrollTop - start) / (top - start)
    if (progress >= 0 && progress < 1) scroller.scrollTo({ top, behavior: 'instant' })
  }
}

/** Focuses the first control if none has the focus, or again the one that has lost it by being disabled. */
function landOnControl(left?: EventTarget | null): boolean {
  const focused = (document.activeElement ?? document.body) as HTMLElement
  if (controlOf(focused).matches(controls)) return false
  const offered = controlsIn(focused)
  const disabled = offered.find((control) => control === left && control.matches(':disabled'))
  const next = disabled ?? offered.find((control) => !control.matches(':disabled'))
  if (next) goTo(next)
  return next !== undefined
}
