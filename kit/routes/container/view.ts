import type { Size } from '../../common/geometry.ts'
import { clamp } from '../../motion/clamp.ts'
import { measureAtRest } from '../measure-at-rest.ts'
import { type ContainerFrame, closedFrame } from './frame.ts'

/** Applies a frame to a page and to a copy of the element it grows out of, which is invisible itself meanwhile. */
export class ContainerView {
  size: Size = { width: 0, height: 0 }
  /** The frame of the element that the page grows out of, unless that is gone. */
  closed: ContainerFrame | undefined
  readonly #page: HTMLElement
  readonly #frame: HTMLElement
  readonly #copy: HTMLElement
  readonly #holder: HTMLElement
  #source: HTMLElement | undefined

  /** The page grows out of the first element in `holder`. */
  constructor(page: HTMLElement, holder: HTMLElement) {
    this.#page = page
    this.#frame = page.parentElement!
    this.#copy = page.previousElementSibling as HTMLElement
    this.#holder = holder
    this.measure()
  }

  /** To be called before each motion, as the elements may have moved or changed. */
  measure(): void {
    this.restoreSource()
    const layer = this.#frame.parentElement!
    const source = this.#holder.firstElementChild as HTMLElement | null
    const [room, box] = measureAtRest(() =>
      [layer, source].map((element) => element?.getBoundingClientRect()),
    )
    this.size = { width: layer.offsetWidth, height: layer.offsetHeight }
    if (!source || !box?.width) return
    const { width, height } = box
    const { borderTopLeftRadius, borderBottomLeftRadius } = getComputedStyle(source)
    // The radius of a pill is larger in CSS than as it is drawn.
    const radii = [borderTopLeftRadius, borderBottomLeftRadius].map((radius) =>
      Math.min(Number.parseFloat(radius), height / 2),
    )
    const place = { x: box.x - room!.x, y: box.y - room!.y, width, height }
    this.closed = closedFrame(this.size, place, radii)
    this.#copySource(source, place)
  }

  restoreSource(): void {
    if (this.#source) this.#source.style.opacity = ''
    this.#source = undefined
    this.closed = undefined
    this.#copy.replaceChildren()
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
    // The one that fades in is on top.
    Object.assign(this.#copy.style, {
      opacity: clamp((1 - share) / 0.65),
      zIndex: isLeaving ? 1 : 0,
    })
  }

  #copySource(source: HTMLElement, { width, height }: Size): void {
    const copy = source.cloneNode(true) as HTMLElement
    // A radio button of the same name would deselect the original.
    for (const element of [copy, ...copy.querySelectorAll('[id], [name]')]) {
      element.removeAttribute('id')
      element.removeAttribute('name')
    }
    copy.style.margin = '0'
    const around = getComputedStyle(this.#holder)
    const { style } = this.#copy
    for (const name of inherited) style.setProperty(name, around.getPropertyValue(name))
    Object.assign(style, {
      width: `${width}px`,
      height: `${height}px`,
      scale: this.size.width / width,
    })
    this.#copy.replaceChildren(copy)
    // Not hidden in another way, as it must be able to take the focus back.
    source.style.opacity = '0'
    this.#source = source
  }
}

/** The properties that a row inherits from its group. */
const inherited = ['color', '--level', '--level-raised', '--top-corner', '--bottom-corner']
