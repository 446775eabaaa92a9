/*
 * Turns a frame of the search's animation into custom properties on the bar, which is the only
 * output of painting. The frame's own channels are written first; then the bar's parts are
 * measured and passed with the frame to the layout, whose result is written as distances and
 * shifts. The same measurement decides which return suits the bar.
 */
import { propertyName } from '../../../kit/theme/property-name.ts'
import type { SearchFrame, SearchReturn } from './frames.ts'
import { layOut, type SearchPlaces, type Shift, type Span } from './layout.ts'

/** Sets the custom properties for a frame of the search's animation. */
export function paintSearch(bar: HTMLElement, frame: SearchFrame): void {
  const set = (value: number, ...name: string[]) =>
    bar.style.setProperty(propertyName('search', ...name), `${value}`)
  // These are set even if the bar can't be measured yet.
  for (const [channel, value] of Object.entries(frame)) set(value, channel)

  const places = placesIn(bar)
  if (!places) return
  const { pill, ...shifts } = layOut(frame, places)
  // Both ends are insets from the field: with a field from 100 to 300 and a pill from 250 to 300,
  // `pillStart` is 150 and `pillEnd` is 0.
  set(pill.start - places.field.start, 'pillStart')
  set(places.field.end - pill.end, 'pillEnd')
  set(pill.height, 'pillHeight')
  set(places.field.end - (places.side ?? places.field).start, 'width')
  // A part without a shift gets offset 0 and scale 1, which also clears what an earlier frame set.
  for (const [part, shift] of Object.entries<Shift | undefined>(shifts)) {
    set(shift?.offset ?? 0, part, 'offset')
    set(shift?.scale ?? 1, part, 'size')
  }
}

/** The closing animation that fits the bar's buttons. */
export function returnIn(bar: HTMLElement): SearchReturn {
  const places = placesIn(bar)
  // The order matters: a group wins over a cancel button, and a back button counts only beside a
  // cancel button.
  if (!places || places.isGrouped) return 'group'
  if (!places.cancel) return 'morph'
  return places.back ? 'pinch' : 'droplet'
}

function placesIn(bar: HTMLElement): SearchPlaces | undefined {
  const isMirrored = bar.matches(':dir(rtl)')
  const spanOf = (part: string): Span | undefined => {
    const element = bar.querySelector<HTMLElement>(`[data-part=${part}]`)
    // A missing part and one without a width, such as a hidden one, both count as absent.
    if (!element?.offsetWidth) return undefined
    const left = leftOf(element) - leftOf(bar)
    // Positions run from the reading direction's start. In a mirrored bar 400 wide, a part 60 wide
    // at left 300 starts at 40.
    const start = isMirrored ? bar.offsetWidth - left - element.offsetWidth : left
    return { start, end: start + element.offsetWidth }
  }
  const [lead, field, side, cancel, leading] = ['lead', 'field', 'side', 'cancel', 'leading'].map(
    spanOf,
  )
  const isGrouped = bar.querySelector('[data-part=lead] .tonal-button-group') !== null
  // Without both `lead` and `field` there are no places at all.
  return lead && field && { lead, isGrouped, field, side, cancel, back: cancel && leading }
}

/** The element's left edge in the document, without transforms. */
const leftOf = ({ offsetLeft, offsetParent }: HTMLElement): number =>
  offsetLeft + (offsetParent instanceof HTMLElement ? leftOf(offsetParent) : 0)
