import { pictureOf } from '../../controls/picture.ts'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { curves } from '../../motion/curve.ts'
import { CurveSimulation } from '../../motion/curve-simulation.ts'
import { type Spring, springMotion, springOf } from '../../motion/spring.ts'

export const presenceSpring = springOf(416, 0.25)

/** Animates how the glyph of a bar's item replaces another: the old one shrinks, the new one grows, the item pulses. */
export class GlyphSwap {
  readonly #body: HTMLElement
  readonly #swap = new AnimatedNumber(1)
  /** The time since the pulse began, in seconds. */
  readonly #pulse = new AnimatedNumber(pulseSeconds)

  constructor(body: HTMLElement) {
    this.#body = body
    this.#swap.follow((swap) => {
      const { glyph } = this
      glyph?.style.setProperty('--swap', `${swap}`)
      glyph?.toggleAttribute('data-swapping', this.isSwapping)
      if (!this.isSwapping) glyph?.firstElementChild!.replaceChildren()
    })
  }

  /** The item's glyph; undefined for a group of buttons. */
  get glyph(): HTMLElement | undefined {
    const [first, second] = this.#body.querySelectorAll<HTMLElement>('.bar-item-glyph')
    return second ? undefined : first
  }

  get isSwapping(): boolean {
    return this.#swap.run !== undefined
  }

  get isPulsing(): boolean {
    return this.#pulse.run !== undefined
  }

  /** The horizontal and vertical scale of the pulse. */
  get pulse(): [number, number] {
    if (!this.isPulsing) return [1, 1]
    const time = this.#pulse.value
    const up = springAt(springOf(292, 0.5), time)
    const across = springAt(springOf(416, 0.5), time - 0.142)
    const down = springAt(springOf(416, 0.416), time - 0.113)
    return [1 + 0.2 * (up - across), 1 + 0.2 * (up - down)]
  }

  follow(follower: () => void): void {
    this.#swap.follow(follower)
    this.#pulse.follow(follower)
  }

  /** Replaces the glyph of the other item, and continues that one's swap if it is running. Both must have a glyph. */
  takeOver(other: GlyphSwap): void {
    const [own, former] = [this, other].map(({ glyph }) => glyph!.lastElementChild as HTMLElement)
    const swap = other.isSwapping ? 1 - other.#swap.value : 0
    const pulse = other.isPulsing ? other.#pulse.value : 0
    other.end()
    if (drawingOf(own!) === drawingOf(former!)) return
    this.#swap.jumpTo(swap)
    this.#swap.springTo(1, presenceSpring)
    this.#pulse.jumpTo(pulse)
    const rest = (pulseSeconds - pulse) * 1000
    this.#pulse.play(new CurveSimulation(curves.linear, rest, pulse, pulseSeconds))
    this.glyph!.firstElementChild!.replaceChildren(pictureOf(former!))
    this.glyph!.toggleAttribute('data-swapping', true)
  }

  end(): void {
    this.#swap.jumpTo(1)
    this.#pulse.jumpTo(pulseSeconds)
  }
}

const pulseSeconds = 0.9

function springAt(spring: Spring, time: number): number {
  return time > 0 ? 1 + springMotion(spring, -1, 0).positionAt(time) : 0
}

function drawingOf(glyph: HTMLElement): string {
  return glyph.innerHTML.replaceAll(/ (id|mask)="[^"]*"/g, '')
}
