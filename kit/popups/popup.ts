import { createContext } from 'react'
import type { Edges } from '../common/geometry.ts'
import type { Route } from '../routes/route.ts'
import type { PopupPlacement } from './placement.ts'

export interface PopupOptions {
  /** Returns where the anchor is in the window; undefined when it isn't drawn. */
  readonly anchor: () => Edges | undefined
  readonly placement: PopupPlacement
  /** An area of the window that a popup with the placement `belowPoint` tries not to cover. */
  readonly avoid?: Edges
  /** A popup that isn't modal leaves the page usable and the focus where it is. */
  readonly modal?: boolean
  /** Whether the anchor lies on elevated surfaces; the popup then has their colours too. */
  readonly elevated: boolean
  /** Whether the anchor has no surface of its own. */
  readonly bareSource?: boolean
  /** The CSS colour of the anchor's surface, where it has one. */
  readonly sourceColor?: string
  /** A picture of the anchor. With one, the popup grows out of the anchor and shrinks back into it. */
  readonly sourceImage?: HTMLElement
}

/** Gets the moves of the press that opened a popup, once the pointer has begun to slide. */
export interface CarriedPress {
  onSlide(move: PointerEvent): void
  /** The event is undefined when the press was cancelled. */
  onRelease(lift: PointerEvent | undefined): void
}

/** The state that a popup's opener, its morph and its content share. */
export class Popup {
  readonly options: PopupOptions
  /** Whether the morph draws the popup's surface at present, in place of the content. */
  hasPlatter = true
  hasUnfolded = false
  openedBy: PointerEvent | undefined
  carried: CarriedPress | undefined
  /** Undefined until the popup is drawn. */
  route: Route | undefined
  /** Returns where in the window the top submenu is; undefined if none is open. */
  topCard: (() => Edges | undefined) | undefined
  /** Called once the popup has closed and is no longer drawn. */
  readonly onGone: () => void

  constructor(options: PopupOptions, onGone: () => void) {
    this.options = options
    this.onGone = onGone
  }

  /** Whether a lift or click belongs to the press, or double click, that opened the popup, and so chooses nothing. */
  isPartOfOpening({ timeStamp, clientX, clientY }: MouseEvent): boolean {
    const down = this.openedBy
    if (!down || timeStamp - down.timeStamp > 500) return false
    const slop = down.pointerType === 'mouse' ? 8 : 18
    return Math.hypot(clientX - down.clientX, clientY - down.clientY) <= slop
  }
}

export const PopupScope = createContext<Popup | undefined>(undefined)
