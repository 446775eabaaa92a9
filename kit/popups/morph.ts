import { blobContour } from '../goo/contours.ts'
import { gooPairOutline } from '../goo/pair-outline.ts'
import { clamp } from '../motion/clamp.ts'
import { curves } from '../motion/curve.ts'
import { lerp } from '../motion/lerp.ts'
import { type Blob, blobOf, edgesOf, grown, relativeTo } from './blob.ts'
import {
  lettingGoAt,
  type MorphFrame,
  openingAt,
  openSeconds,
  returnAt,
  returnSeconds,
} from './morph-frames.ts'
import { type MorphGlass, paintMorphGlass } from './morph-glass.ts'
import type { Popup } from './popup.ts'

/** Where a popup was when it began to close. */
interface Turn {
  readonly presence: number
  /** What shrinks into the anchor: the top submenu, or else the whole popup. */
  readonly from: Blob
  readonly cutShort: MorphFrame | undefined
}

/** Draws a popup's opening and closing into the parts of its box. The content is only transformed, never laid out. */
export class PopupMorph {
  readonly #box: HTMLElement
  readonly #popup: Popup
  readonly #glass: () => MorphGlass | null
  readonly #parts: Record<'shadow' | 'glass' | 'outline' | 'picture' | 'content', HTMLElement>
  #whole: Blob = { x: 0, y: 0, width: 1, height: 1 }
  #anchor = this.#whole
  #turn: Turn | undefined

  constructor(box: HTMLElement, popup: Popup, glass: () => MorphGlass | null) {
    const part = (selector: string) => box.querySelector<HTMLElement>(selector)!
    this.#box = box
    this.#popup = popup
    this.#glass = glass
    this.#parts = {
      glass: part('.popup-glass'),
      shadow: part('.popup-shadow'),
      outline: part('.popup-outline path'),
      picture: part('.popup-picture'),
      content: part('.popup-content'),
    }
    if (popup.options.sourceImage) this.#parts.picture.append(popup.options.sourceImage)
  }

  /** Takes the popup's box and its anchor, both in the same coordinates. */
  place(box: Blob, anchor: Blob): void {
    this.#whole = relativeTo(box, edgesOf(box))
    this.#anchor = relativeTo(anchor, edgesOf(box))
  }

  show(presence: number, isLeaving: boolean): void {
    const { options, hasUnfolded } = this.#popup
    if (!isLeaving) {
      this.#setPlatter(presence < 1 && !hasUnfolded)
      if (presence === 1) return this.#parts.content.removeAttribute('style')
      const frame = this.#openingAt(presence, this.#whole)
      this.#draw(frame, this.#whole)
      return this.#drawGlass(frame, presence)
    }
    const turn = (this.#turn ??= this.#turnAt(presence))
    const progress = turn.presence > 0 ? clamp(1 - presence / turn.presence) : 1
    if (!options.sourceImage) return this.#fade(curves.easeOut(progress))
    this.#setPlatter(true)
    const time = progress * returnSeconds
    const frame = returnAt(time, this.#drop, turn.from, turn.cutShort)
    this.#draw(frame, turn.from)
    this.#drawGlass(frame, turn.presence, lettingGoAt(time))
  }

  /** The anchor, enlarged if it has no surface of its own. */
  get #drop(): Blob {
    return this.#popup.options.bareSource ? grown(this.#anchor, 12, 6) : this.#anchor
  }

  #openingAt(presence: number, target: Blob): MorphFrame {
    const hasPicture = this.#popup.options.sourceImage !== undefined
    return openingAt(presence * openSeconds, { blob: this.#drop, hasPicture }, target)
  }

  #turnAt(presence: number): Turn {
    const card = this.#popup.topCard?.()
    const from = card ? relativeTo(blobOf(card), this.#box.getBoundingClientRect()) : this.#whole
    return { presence, from, cutShort: presence < 1 ? this.#openingAt(presence, from) : undefined }
  }

  #setPlatter(shows: boolean): void {
    this.#popup.hasPlatter = shows
    this.#box.toggleAttribute('data-platter', shows)
  }

  /** `shown` is the part of the content that fills the card. */
  #draw(frame: MorphFrame, shown: Blob): void {
    const { card, radius, content } = frame
    const { hasPlatter } = this.#popup
    const { scale } = content
    const isClipped = hasPlatter && !this.#turn
    const inset = (shown.height - card.height / scale) / 2
    Object.assign(this.#parts.content.style, {
      transform: `translate(${card.x - shown.x * scale}px, ${card.y - shown.y * scale}px) scale(${scale})`,
      opacity: hasPlatter ? content.opacity : '',
      filter: hasPlatter && content.opacity > 0 ? blurOf(content.blur / scale) : '',
      clipPath: isClipped ? `inset(${inset}px 0 round ${radius / scale}px)` : '',
    })
    if (!hasPlatter) return
    this.#drawSurface(frame)
    this.#drawPicture(frame)
  }

  #drawSurface({ card, radius, drop, reach, growth, content }: MorphFrame): void {
    const { outline, shadow } = this.#parts
    const edges = edgesOf(card)
    const path = drop
      ? gooPairOutline(edges, edgesOf(drop), false, radius, reach)
      : blobContour(edges, radius)
    outline.setAttribute('d', path)
    outline.style.setProperty('--growth', `${growth}`)
    Object.assign(shadow.style, {
      translate: `${edges.left}px ${edges.top}px`,
      width: `${card.width}px`,
      height: `${card.height}px`,
      borderRadius: `${radius}px`,
      // While the popup closes, a card without glass has a shadow of its own for as long as it is visible.
      opacity: this.#turn && !this.#glass() ? growth * (1 - content.opacity) : growth,
    })
  }

  #drawGlass(frame: MorphFrame, opened: number, lettingGo?: number): void {
    const glass = this.#glass()
    if (!glass || !this.#popup.hasPlatter) return
    paintMorphGlass(this.#parts.glass, glass, frame, lettingGo)
    if (!this.#popup.options.bareSource) return
    // An anchor without a surface has no glass, so the popup's glass fades in and out.
    const fade = Math.min((opened * openSeconds) / 0.1, 1 - (lettingGo ?? 0))
    this.#parts.glass.style.setProperty('--fade', `${fade}`)
  }

  #drawPicture({ drop, picture }: MorphFrame): void {
    if (!drop) return
    const { width, height } = this.#drop
    Object.assign(this.#parts.picture.style, {
      transform: `translate(${drop.x}px, ${drop.y}px) scale(${drop.width / width}, ${drop.height / height}) translate(-50%, -50%)`,
      opacity: picture.opacity,
      filter: picture.opacity > 0 ? blurOf(picture.blur) : '',
    })
  }

  /** Closes a popup without a picture of its anchor: it fades, and shrinks a little towards the anchor. */
  #fade(progress: number): void {
    const { style } = this.#box
    const { width, height } = this.#whole
    style.transformOrigin = `${clamp(this.#anchor.x, 0, width)}px ${clamp(this.#anchor.y, 0, height)}px`
    style.scale = `${lerp(1, 0.8, progress)}`
    style.setProperty('--fade', `${1 - progress}`)
  }
}

function blurOf(pixels: number): string {
  return pixels < 0.1 ? '' : `blur(${pixels}px)`
}
