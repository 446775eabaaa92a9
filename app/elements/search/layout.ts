import { lerp } from '../../../kit/motion/lerp.ts'
import type { SearchFrame } from './frames.ts'

/** The horizontal extent of a bar's part, in pixels from the side on which text begins. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** The positions of a bar's parts and of its search, without animation. */
export interface SearchPlaces {
  readonly lead: Span
  readonly isGrouped: boolean
  readonly field: Span
  readonly side: Span | undefined
  readonly cancel: Span | undefined
  /** The back button, on a bar with a cancel button. */
  readonly back: Span | undefined
}

/** A part's difference from its position in `SearchPlaces`: `offset` in pixels towards the bar's end, and its scale. */
export interface Shift {
  readonly offset: number
  readonly scale: number
}

/** Computes the positions of all parts in a frame of the animation. */
export function layOut(frame: SearchFrame, places: SearchPlaces) {
  const { lead, isGrouped, field, side, cancel, back } = places
  // While the search button shrinks, the end of its group stays in place.
  const home = { start: lead.end - button, end: lead.end }
  const source = {
    ...home,
    start: home.start - (isGrouped ? button * (1 - frame.leadCollapse) : 0),
  }
  const origin = back ? between(source, back, frame.towardBack) : source
  const grown = between(origin, field, frame.growth)
  const pillScale = swelling(frame.lift + frame.fieldLift, widthOf(grown))
  const pill = scaled(grown, pillScale)

  // The buttons beside the pill emerge from it.
  const growth = Math.max(0, frame.growth)
  const inward = lerp(button / 2, -12, growth)
  const shiftOf = (place: Span, now: Span): Shift => ({
    offset: centreOf(now) - centreOf(place),
    scale: (widthOf(now) / widthOf(place)) * swelling(frame.lift, widthOf(now)) * frame.sideScale,
  })
  const sideShift = (place: Span) => {
    const end = pill.start + inward
    return shiftOf(place, { start: end - widthOf(place) * growth, end })
  }
  const cancelShift = (place: Span) => {
    const start = pill.end - inward
    const drop = { start, end: start + widthOf(place) * growth }
    return shiftOf(place, between(drop, between(home, place, growth), back ? frame.towardBack : 0))
  }
  const leadScale = swelling(frame.lift + frame.groupSwell, widthOf(source))
  return {
    pill: { ...pill, height: button * pillScale },
    side: side && sideShift(side),
    cancel: cancel && cancelShift(cancel),
    leading: { offset: 0, scale: swelling(frame.lift, button) },
    lead: isGrouped
      ? { offset: 0, scale: leadScale }
      : {
          offset: (centreOf(field) - centreOf(home)) * frame.glide,
          scale: leadScale * frame.squash,
        },
  }
}

/** The width and height of an app bar's button, in pixels. */
const button = 44

const widthOf = ({ start, end }: Span) => end - start
const centreOf = ({ start, end }: Span) => (start + end) / 2

const between = (from: Span, to: Span, share: number): Span => ({
  start: lerp(from.start, to.start, share),
  end: lerp(from.end, to.end, share),
})

/** The scale for a lift. A lift of 1 adds 16 pixels to the width, but at most a quarter. */
const swelling = (lift: number, width: number) => 1 + lift * Math.min(0.25, 16 / Math.max(width, 1))

function scaled(span: Span, scale: number): Span {
  const half = (widthOf(span) * scale) / 2
  return { start: centreOf(span) - half, end: centreOf(span) + half }
}
