import { createContext } from 'react'
import type { Edges } from '../common/geometry.ts'
import type { Route } from '../routes/route.ts'
import type { PopupPlacement } from './placement.ts'

export interface PopupOptions {
  /** Where the anchor is in the window, as long as it is anywhere. */
  readonly anchor: () => Edges | undefined
  readonly placement: PopupPlacement
  /** What it keeps clear of in the window, when it lies below a point. */
  readonly avoid?: Edges
  /** One that is not leaves the page in use and the focus where it is. */
  readonly modal?: boolean
  /** Whether the anchor lies on elevated surfaces, which the popup then takes too. */
  readonly elevated: boolean
  /** Whether the anchor has no surface of its own. */
  readonly bareSource?: boolean
  /** The CSS colour of the anchor's surface, where it has one. */
  readonly sourceColor?: string
  /** With a picture of the anchor, the popup grows out of that and falls back into it. */
  readonly sourceImage?: HTMLElement
}

/** The press that opened a popup, once it has begun to slide. */
export interface CarriedPress {
  onSlide(move: PointerEvent): void
  /** Without an event when the press was cancelled. */
  onRelease(lift: PointerEvent | undefined): void
}

/** What the opener of a popup, its morph and its content know of each other. */
export class Popup {
  readonly options: PopupOptions
  /** Whether the morph draws the surface just now, in place of the content. */
  hasPlatter = true
  hasUnfolded = false
  openedBy: PointerEvent | undefined
  carried: CarriedPress | undefined
  /** Once it is drawn. */
  route: Route | undefined
  /** Where in the window the submenu on top is, if one is open. */
  topCard: (() => Edges | undefined) | undefined
  /** Told once it has left for good. */
  readonly onGone: () => void

  constructor(options: PopupOptions, onGone: () => void) {
    this.options = options
    this.onGone = onGone
  }

  /** Whether a lift only ends the press that opened it, which slipped or was a double one. Nobody has chosen by it. */
  isPartOfOpening({ timeStamp, clientX, clientY }: MouseEvent): boolean {
    const down = this.openedBy
    if (!down || timeStamp - down.timeStamp > 500) return false
    const slop = down.pointerType === 'mouse' ? 8 : 18
    return Math.hypot(clientX - down.clientX, clientY - down.clientY) <= slop
  }
}

export const PopupScope = createContext<Popup | undefined>(undefined)
