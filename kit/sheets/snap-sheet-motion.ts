import { rubberBand } from '../gestures/rubber-band.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { SpringSimulation, type Tolerance } from '../motion/spring-simulation.ts'
import type { Route } from '../routes/route.ts'

/** The heights at which a sheet rests, as shares of the room that it has. */
const detents = [0.5625, 0.9] as const

/**
 * Moves the panel of a bottom sheet between two heights, and below the lower one out of the window. At the higher one it
 * is only as high as its content. While it is low it floats over the page, a little smaller.
 */
export class SnapSheetMotion {
  readonly #panel: HTMLElement
  readonly #route: Route
  readonly #fitsContent: boolean
  readonly #height = new AnimatedNumber()
  readonly #stopFollowing: () => void
  readonly #sizes = new ResizeObserver(() => this.#fit())
  #width = 0
  #room = 0
  /** The room when there is no keyboard. */
  #wholeRoom = 0
  /** The detent at which it rests, or will. */
  #detent: 0 | 1 = 0
  /** Where a person holds the upper edge, and where that is at the higher detent. */
  #held: { edge: number; readonly top: number } | undefined
  #wasHeld = false

  constructor(panel: HTMLElement, route: Route, fitsContent: boolean) {
    this.#fitsContent = fitsContent
    this.#panel = panel
    this.#route = route
    this.#fit()
    this.#height.follow(() => this.#show())
    this.#stopFollowing = route.presence.follow((presence) => this.#holdUpFooter(presence))
    this.#sizes.observe(panel)
    this.#sizes.observe(panel.parentElement!)
  }

  dispose(): void {
    this.#sizes.disconnect()
    this.#stopFollowing()
    this.#height.jumpTo(this.#height.value)
  }

  /** Whether it is as high as it can be. */
  get isOpen(): boolean {
    if (this.#detent === 1) return true
    const top = this.#measureTop()
    this.#show()
    return top <= this.#heightAt(0)
  }

  hold(): void {
    const { presence } = this.#route
    const isAtTop = this.#isAtTop
    const top = this.#measureTop()
    const height = isAtTop ? top : this.#height.value
    const edge = presence.value < 1 ? presence.value * this.#heightAt(0) : height
    this.#held = { edge, top }
    this.#wasHeld = true
    this.#height.jumpTo(height)
  }

  /** Moves the edge up. Content that scrolls takes what the sheet has no room for, and gives it back first. */
  dragBy(way: number, content: Element | undefined): void {
    const held = this.#held!
    const low = this.#heightAt(0)
    held.edge += way
    if (content) {
      const back = Math.min(Math.max(-way, 0), content.scrollTop)
      const on = Math.max(held.edge + back - held.top, 0)
      content.scrollTop += on - back
      held.edge += back - on
    }
    this.#route.presence.jumpTo(Math.min(Math.max(held.edge / low, 0), 1))
    const beyond = Math.max(held.edge - held.top, 0)
    const stretch = rubberBand(beyond, Math.min(this.#room - 10 - held.top, 100))
    this.#height.jumpTo(Math.min(Math.max(held.edge, low), held.top) + stretch)
  }

  /** Lets go with a speed, in pixels per second upwards. The sheet rests where that carries it, or leaves. */
  release(velocity: number): void {
    const { edge, top } = this.#held!
    const { presence } = this.#route
    const low = this.#heightAt(0)
    const end = edge + velocity * 0.099
    const leaves = end <= low / 2
    this.#held = undefined
    this.#settle(end > (low + top) / 2 ? 1 : 0, top, velocity)
    if (edge < low || leaves) {
      presence.play(
        presenting(presence.value, leaves && this.#route.isFree ? 0 : 1, velocity / low),
      )
    }
    if (leaves) void this.#route.goBack()
  }

  /** Moves to the next detent up or down, if there is one. */
  step(direction: number): void {
    const detent = direction > 0 ? 1 : 0
    if (detent === this.#detent) return
    this.hold()
    const { top } = this.#held!
    this.#held = undefined
    this.#settle(detent, top, 0)
  }

  #settle(detent: 0 | 1, top: number, velocity: number): void {
    this.#detent = detent
    this.#panel.classList.toggle('open', detent === 1)
    const end = detent === 1 ? top : this.#heightAt(0)
    this.#height.play(settling(this.#height.value, end, velocity))
  }

  /** What lies at the end of the content stays in sight while a person draws the sheet down. */
  #holdUpFooter(presence: number): void {
    if (!this.#wasHeld || this.#route.isLeaving) return
    const overhang = (1 - presence) * this.#heightAt(0)
    this.#panel.style.setProperty('--sheet-overhang', `${overhang}px`)
  }

  #heightAt(detent: 0 | 1): number {
    return Math.min(detents[detent] * this.#wholeRoom, this.#room - 10)
  }

  get #isAtTop(): boolean {
    return this.#detent === 1 && !this.#held && !this.#height.run
  }

  #fit(): void {
    const { clientWidth, clientHeight } = this.#panel.parentElement!
    const isSameWindow = clientWidth === this.#width
    this.#wholeRoom = Math.max(clientHeight, isSameWindow ? this.#wholeRoom : 0)
    this.#width = clientWidth
    this.#room = clientHeight
    if (!this.#held && !this.#height.run) this.#height.jumpTo(this.#heightAt(this.#detent))
  }

  #show(): void {
    const { style } = this.#panel
    const height = this.#isAtTop ? this.#unfold() : this.#height.value
    const { float, scale } = this.#lookAt(height)
    if (!this.#isAtTop) {
      const unscaled = `${(height - 8 * float) / scale}px`
      Object.assign(style, { height: unscaled, minHeight: '0', maxHeight: 'none' })
    }
    Object.assign(style, { bottom: `${8 * float}px`, scale: `${scale}` })
    style.setProperty('--float', `${float}`)
  }

  /** How much it floats, from 1 to 0, and how much smaller it is for that. */
  #lookAt(height: number): { float: number; scale: number } {
    const [low, high] = detents
    const reach = (height / this.#wholeRoom - low) / (high - low)
    const keyboard = (this.#wholeRoom - this.#room) / 120
    const float = Math.min(Math.max(1 - reach, 0), 1) * Math.max(1 - keyboard, 0)
    return { float, scale: 1 - (16 * float) / this.#width }
  }

  /** How high it is at the higher detent. */
  #measureTop(): number {
    const height = this.#unfold()
    const { float, scale } = this.#lookAt(height)
    return height * scale + 8 * float
  }

  /** Makes it as high as its content, within bounds, and gives that height. */
  #unfold(): number {
    Object.assign(this.#panel.style, {
      height: this.#fitsContent ? 'auto' : '0',
      minHeight: `${this.#heightAt(this.#fitsContent ? 0 : 1)}px`,
      maxHeight: `${this.#heightAt(1)}px`,
    })
    return this.#panel.offsetHeight
  }
}

/** How fast its springs are by themselves, for each pixel that they have to go. */
const ownSpeed = Math.sqrt(1000 / 3)

/** The way to a detent. Who throws the sheet there sees it swing a little. */
function settling(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0.2, { distance: 0.5, velocity: 10 })
}

/** The way into the window or out of it, from 0 to 1 or back. */
export function presenting(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0, { distance: 0.001, velocity: 0.02 })
}

/** A throw toward the end counts, within bounds. One that leads elsewhere doesn't. */
function thrown(
  start: number,
  end: number,
  velocity: number,
  swing: number,
  tolerance: Tolerance,
): SpringSimulation {
  const usual = ownSpeed * (end - start)
  const force = usual === 0 ? 0 : Math.min(Math.max(velocity / usual, 0), 0.75)
  const damping = 2 * ownSpeed * (1 - swing * Math.min(force / 0.3, 1))
  const spring = { mass: 1, stiffness: ownSpeed ** 2, damping }
  return new SpringSimulation(spring, start, end, force * usual, tolerance)
}
