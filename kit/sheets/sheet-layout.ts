import { followSizes } from '../common/follow-sizes.ts'
import { stopAll } from '../common/stop-all.ts'
import { followKeyboard, keyboardInset } from '../shell/keyboard-inset.ts'
import { lookOf, reachOf, type SheetRoom, stopsOf } from './sheet-stops.ts'

/** Measures the room and the content of a bottom sheet, and gives its panel a height. */
export class SheetLayout {
  room: SheetRoom
  readonly #panel: HTMLElement
  readonly #content: HTMLElement
  readonly #fitsContent: boolean
  /** Infinity while the content fills the height that it has got. */
  #contentHeight = Infinity
  /** The height that the content has got. */
  #extent = 0

  constructor(panel: HTMLElement, fitsContent: boolean) {
    this.#panel = panel
    this.#content = panel.firstElementChild as HTMLElement
    this.#fitsContent = fitsContent
    this.room = this.#measureRoom()
  }

  get stops(): readonly [low: number, top: number] {
    return stopsOf(this.room, this.#contentHeight)
  }

  /** Calls back when the stops may have moved, until the function it returns is called. */
  follow(listener: () => void): () => void {
    const measure = () => {
      // A hidden panel has no size.
      if (this.#panel.offsetWidth === 0) return
      this.room = this.#measureRoom()
      this.#measureContent()
      listener()
    }
    const measured = [this.#panel.parentElement!, ...(this.#fitsContent ? [this.#content] : [])]
    return stopAll(followSizes(measured, measure), followKeyboard(measure))
  }

  /** Measures how high the content will be at the upper stop, before the sheet moves there. */
  measureAhead(): void {
    if (!this.#fitsContent) return
    const extent = this.#extent
    this.#contentHeight = Infinity
    this.#give(lookOf(this.room, this.stops[1]).extent)
    this.#measureContent()
    this.#give(extent)
  }

  /** `cover` is how far a sheet above has opened, from 0 to 1, for which this one shrinks. */
  show(height: number, isAtTop: boolean, cover: number): void {
    const { room } = this
    const { float, gap, scale, extent } = lookOf(room, height)
    const recession = cover * reachOf(room, height)
    const size = 1 - 0.0796 * recession
    const corner = `calc(28px * var(--smooth) * ${float})`
    Object.assign(this.#panel.style, {
      height: `${(extent + (10 * recession) / scale) / size}px`,
      bottom: `${gap}px`,
      scale: `${scale * size}`,
      borderBottomLeftRadius: corner,
      borderBottomRightRadius: corner,
    })
    // The content gets more height than a fitting sheet shows, so that its growth can be measured.
    const most = stopsOf(room, Infinity)[isAtTop ? 1 : 0]
    this.#give(lookOf(room, Math.max(height, most)).extent)
  }

  #give(extent: number): void {
    this.#extent = extent
    this.#content.style[this.#fitsContent ? 'maxHeight' : 'height'] = `${extent}px`
  }

  #measureRoom(): SheetRoom {
    const { clientWidth, clientHeight } = this.#panel.parentElement!
    const keyboard = keyboardInset()
    return { width: clientWidth, height: clientHeight + keyboard, keyboard }
  }

  #measureContent(): void {
    if (!this.#fitsContent) return
    const height = this.#content.offsetHeight
    if (height < this.#extent - 1) this.#contentHeight = height
    else if (this.#contentHeight < this.#extent - 1) this.#contentHeight = Infinity
  }
}
