import type { Size } from '../../common/geometry.ts'
import { clamp } from '../../motion/clamp.ts'
import { measureAtRest } from '../measure-at-rest.ts'
import { type ContainerFrame, closedFrame } from './frame.ts'

/** Draws a page in its frame, and with it a likeness of what it grows out of, whose own place stays empty meanwhile. */
export class ContainerView {
  size: Size = { width: 0, height: 0 }
  /** The frame of what it grows out of, unless that has gone. */
  closed: ContainerFrame | undefined
  readonly #page: HTMLElement
  readonly #frame: HTMLElement
  readonly #likeness: HTMLElement
  readonly #holder: HTMLElement
  #source: HTMLElement | undefined

  /** What the page grows out of is the first element in `holder`. */
  constructor(page: HTMLElement, holder: HTMLElement) {
    this.#page = page
    this.#frame = page.parentElement!
    this.#likeness = page.previousElementSibling as HTMLElement
    this.#holder = holder
    this.measure()
  }

  /** Before each motion: all may have moved or changed since the last. */
  measure(): void {
    this.giveBack()
    const layer = this.#frame.parentElement!
    const source = this.#holder.firstElementChild as HTMLElement | null
    const [room, box] = measureAtRest(() =>
      [layer, source].map((element) => element?.getBoundingClientRect()),
    )
    this.size = { width: layer.offsetWidth, height: layer.offsetHeight }
    if (!source || !box?.width) return
    const { width, height } = box
    const { borderTopLeftRadius, borderBottomLeftRadius } = getComputedStyle(source)
    // Those of a pill are larger than they are drawn.
    const radii = [borderTopLeftRadius, borderBottomLeftRadius].map((radius) =>
      Math.min(Number.parseFloat(radius), height / 2),
    )
    const place = { x: box.x - room!.x, y: box.y - room!.y, width, height }
    this.closed = closedFrame(this.size, place, radii)
    this.#borrow(source, place)
  }

  giveBack(): void {
    if (this.#source) this.#source.style.opacity = ''
    this.#source = undefined
    this.closed = undefined
    this.#likeness.replaceChildren()
  }

  showAtRest(): void {
    for (const element of [this.#frame, this.#page]) element.style.cssText = ''
    this.#frame.classList.add('at-rest')
  }

  show(frame: ContainerFrame, presence: number, isLeaving: boolean): void {
    const { x, y, scale, height, topRadius: top, bottomRadius: bottom, blur, drop } = frame
    const share = clamp(presence)
    const corners = `${top}px ${top}px ${bottom}px ${bottom}px`
    this.#frame.classList.remove('at-rest')
    Object.assign(this.#frame.style, {
      height: `${height}px`,
      transform: `translate(${x}px, ${y}px) scale(${scale}) translate(-50%, -50%)`,
      borderRadius: corners,
      background: `rgb(from var(--level-page) r g b / ${share})`,
      boxShadow: `0 ${drop}px ${2 * blur}px light-dark(rgb(0 0 0 / ${0.4 * share}), transparent)`,
    })
    Object.assign(this.#page.style, {
      height: `${this.size.height}px`,
      opacity: clamp(share / 0.65),
    })
    this.#page.style.setProperty('--shown-of-page', `xywh(0 0 100% ${height}px round ${corners})`)
    // What comes lies on top of what goes.
    Object.assign(this.#likeness.style, {
      opacity: clamp((1 - share) / 0.65),
      zIndex: isLeaving ? 1 : 0,
    })
  }

  #borrow(source: HTMLElement, { width, height }: Size): void {
    const copy = source.cloneNode(true) as HTMLElement
    // A radio button of the same name would take the choice from the real one.
    for (const element of [copy, ...copy.querySelectorAll('[id], [name]')]) {
      element.removeAttribute('id')
      element.removeAttribute('name')
    }
    copy.style.margin = '0'
    const around = getComputedStyle(this.#holder)
    const { style } = this.#likeness
    for (const name of inherited) style.setProperty(name, around.getPropertyValue(name))
    Object.assign(style, {
      width: `${width}px`,
      height: `${height}px`,
      scale: this.size.width / width,
    })
    this.#likeness.replaceChildren(copy)
    // Hidden in any other way, it could not take the focus back.
    source.style.opacity = '0'
    this.#source = source
  }
}

/** What a row learns from the group around it. */
const inherited = ['color', '--level', '--level-raised', '--top-corner', '--bottom-corner']
