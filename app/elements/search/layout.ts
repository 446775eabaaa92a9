import { lerp } from '../../../kit/motion/lerp.ts'
import type { SearchFrame } from './frames.ts'

/** Something in the one row of a bar, in pixels from the side on which a line begins. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** Where the parts of a bar and of its search rest. */
export interface SearchPlaces {
  readonly lead: Span
  readonly isGrouped: boolean
  readonly field: Span
  readonly side: Span | undefined
  readonly cancel: Span | undefined
  /** The button that leads back, on a bar that has a button to cancel. */
  readonly back: Span | undefined
}

/** How something differs from its resting place: in pixels towards the end of the line, and as a factor. */
export interface Shift {
  readonly offset: number
  readonly scale: number
}

/** Where those parts are in a frame. */
export function layOut(frame: SearchFrame, places: SearchPlaces) {
  const { lead, isGrouped, field, side, cancel, back } = places
  // A group keeps its end while the search button shrinks in it.
  const home = { start: lead.end - button, end: lead.end }
  const source = {
    ...home,
    start: home.start - (isGrouped ? button * (1 - frame.leadCollapse) : 0),
  }
  const origin = back ? between(source, back, frame.towardBack) : source
  const grown = between(origin, field, frame.growth)
  const pillScale = swelling(frame.lift + frame.fieldLift, widthOf(grown))
  const pill = scaled(grown, pillScale)

  // The buttons beside the pill come out of it as drops.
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

/** The side of a bar's button. */
const button = 44

const widthOf = ({ start, end }: Span) => end - start
const centreOf = ({ start, end }: Span) => (start + end) / 2

const between = (from: Span, to: Span, share: number): Span => ({
  start: lerp(from.start, to.start, share),
  end: lerp(from.end, to.end, share),
})

/** A lift of 1 adds 16 pixels to the longer side, and never more than a quarter. */
const swelling = (lift: number, width: number) => 1 + lift * Math.min(0.25, 16 / Math.max(width, 1))

function scaled(span: Span, scale: number): Span {
  const half = (widthOf(span) * scale) / 2
  return { start: centreOf(span) - half, end: centreOf(span) + half }
}
