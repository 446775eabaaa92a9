/*
 * Tests AnimatedNumber on two clocks. With faked frames, time passes only when a test advances it,
 * so values can be compared closely with the spring's own formula. With real frames, the style
 * that the browser shows is compared with the number in each frame.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { frames } from '../testing/frames.ts'
import { AnimatedNumber } from './animated-number.ts'
import { followWithStyles } from './follow-with-styles.ts'
import { onEachFrame } from './frame-loop.ts'
import { dropletSpring, springMotion, springOf } from './spring.ts'

describe('frame by frame', () => {
  beforeEach(() => {
    vi.useFakeTimers({
      toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'],
    })
  })
  afterEach(() => {
    // Lets motions that a test left running end while fake frames still come, so that none is
    // stuck waiting for one.
    vi.advanceTimersByTime(5000)
    vi.useRealTimers()
    vi.restoreAllMocks()
  })

  test('a number sent elsewhere in flight keeps its value and its speed', () => {
    const number = new AnimatedNumber()
    number.springTo(1, dropletSpring)
    vi.advanceTimersByTime(160)
    const { value, velocity } = number
    // Makes sure that the number is in flight, as keeping a speed of 0 would prove nothing.
    expect(value).toBeGreaterThan(0.3)
    expect(velocity).toBeGreaterThan(1)

    const spring = springOf(500, 0.3)
    number.springTo(0, spring)
    expect(number.value).toBe(value)
    expect(number.velocity).toBeCloseTo(velocity, 12)

    vi.advanceTimersToNextFrame()
    // The new run starts at the time of the latest frame, so the next frame is already 16 ms into
    // it. From rest, the first frame would be at 0.
    expect(number.value).toBeCloseTo(springMotion(spring, value, velocity).positionAt(0.016), 12)
  })

  test('nothing runs any more once the number rests at its end', () => {
    const number = new AnimatedNumber()
    const values: number[] = []
    number.follow((value) => values.push(value))
    number.springTo(1, dropletSpring)
    vi.advanceTimersByTime(5000)
    expect(values.at(-1)).toBe(1)
    // The start value comes twice, from `follow` and from the first frame at 0 seconds. Another
    // frame at rest would repeat the end too.
    expect(values).toHaveLength(new Set(values).size + 1)
    expect(vi.getTimerCount()).toBe(0)
  })

  test('a jump ends the motion', () => {
    const number = new AnimatedNumber()
    number.springTo(1, dropletSpring)
    vi.advanceTimersByTime(100)
    number.jumpTo(0.25)
    vi.advanceTimersByTime(100)
    expect([number.value, number.end, number.velocity]).toEqual([0.25, 0.25, 0])
  })

  test('with reduced motion the end shows at once', () => {
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList)
    const number = new AnimatedNumber()
    number.springTo(1, dropletSpring)
    vi.advanceTimersToNextFrame()
    expect([number.value, number.velocity]).toEqual([1, 0])
  })

  test('a motion that fails is reported and leaves the others running', () => {
    const reported = vi.spyOn(window, 'reportError').mockReturnValue()
    const failure = new Error('broken')
    // Registered before the number, to throw while the number still waits for its frame.
    const stopBroken = onEachFrame(() => {
      throw failure
    })
    const number = new AnimatedNumber()
    number.springTo(1, dropletSpring)
    vi.advanceTimersByTime(5000)
    stopBroken()
    expect(reported).toHaveBeenCalledWith(failure)
    expect(number.value).toBe(1)
  })
})

test('the browser shows the same motion as the number itself, also after it is sent elsewhere', async () => {
  const element = document.body.appendChild(document.createElement('div'))
  const number = new AnimatedNumber()
  let stop: (() => void) | undefined

  const shown = () => Number.parseFloat(getComputedStyle(element).translate) || 0

  for (const [end, length] of [
    [200, 8],
    [-50, 8],
    [100, 100],
  ] as const) {
    // Eight frames leave the first two motions unfinished, so the next target is set in flight.
    // The last gets 100 to come to rest.
    number.springTo(end, springOf(300, 0.3))
    // Attached once, so the later targets must reach the same follower.
    stop ??= followWithStyles(element, number, (x) => ({ translate: `${x}px` }))
    for (let count = 0; count < length; count++) {
      await frames()
      expect(Math.abs(shown() - number.value)).toBeLessThan(1)
    }
  }
  expect(element.style.translate).toBe('100px')
  expect(element.getAnimations()).toEqual([])
  stop?.()
  element.remove()
})
