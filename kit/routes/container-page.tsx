/*
 * Shows a page that grows out of a source element and shrinks back to it, and that a person can
 * drag away. `presence` blends the page between the frame of the source and an open frame. A drag
 * leaves `presence` alone and writes its own frames to the element, keeping the latest in the
 * `drawn` ref. If the drag closes the page, that frame becomes the open one, so the closing motion
 * starts where the page was let go; otherwise a separate number leads it back to its place.
 */
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import { type Offset, onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { ArrivingSimulation } from '../motion/arriving-simulation.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { springOf } from '../motion/spring.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import {
  between,
  type ContainerFrame,
  closedFrame,
  drawnFrame,
  wayAlong,
  wholeFrame,
} from './container-frame.ts'
import type { Route } from './route.ts'
import { useRoute } from './route-context.ts'
import { useComingAndGoing } from './use-coming-and-going.ts'
import './container-page.css'

interface ContainerPageProps {
  /** What it grows out of. */
  source: HTMLElement
  children: ReactNode
}

/** A page that grows out of something on the page below, and goes back there. */
export function ContainerPage({ source, children }: ContainerPageProps) {
  const { route, isLeaving, panel } = useRoute()
  const { presence } = route
  const shade = useRef<HTMLDivElement>(null)
  /** Where a person has drawn it. */
  const drawn = useRef<ContainerFrame>(undefined)

  useComingAndGoing((end) => {
    const { value, velocity, run } = presence
    // Opening from a standstill starts faster the more of the way is left: at full `openingSpeed`
    // from 0, at a quarter of it from 0.75. Closing from a standstill starts at 0, since `end` is
    // then 0.
    const speed = run ? velocity : end * (1 - value) * openingSpeed
    const spring = end === 1 ? openingSpring : closingSpring
    return new ArrivingSimulation(new SpringSimulation(spring, value, end, speed))
  })

  // `isLeaving` is a dependency so that this runs again when the page begins to close. Without it,
  // the frames measured on opening would stay in use, and `drawn` would never be read after a
  // drag.
  useLayoutEffect(() => {
    const page = panel.current!
    // What it came from may lie elsewhere when it goes back.
    const closed = closedFrame(page, source)
    // At a presence of 1, `between` gives exactly this frame, so a dragged page doesn't jump when
    // it begins to close.
    const open = drawn.current ?? wholeFrame(page)
    const stops = [
      followWithStyles(page, presence, (value) => stylesOf(page, between(closed, open, value))),
      followWithStyles(shade.current!, presence, (value) => ({ opacity: `${value}` })),
      presence.follow((value) => {
        // Opaque from 0.4 up, so the page fades only near its source: a presence of 0.2 gives an
        // opacity of 0.5.
        page.style.opacity = `${Math.min(value / 0.4, 1)}`
        page.classList.toggle('at-rest', route.isSettled)
      }),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [route, presence, panel, source, isLeaving])

  useLayoutEffect(() => takeDrags(panel.current!, route, drawn), [route, panel])

  return (
    <>
      <div ref={shade} className="page-shade" />
      <div ref={panel} className="container-page" tabIndex={-1}>
        {children}
      </div>
    </>
  )
}

const openingSpring = springOf(340)
const openingSpeed = openingSpring.stiffness * 0.016
const closingSpring = springOf(340, 0.08)

/**
 * The frame's `x` and `y` are the middle of the visible part, hence the shift back by half the
 * width and half the visible height. A whole page of 400 by 800 moves by 200 and 400 and back
 * again, so it stays put. The clip cuts from the bottom in unscaled pixels: a height of 300 hides
 * the lower 500.
 */
function stylesOf(page: HTMLElement, frame: ContainerFrame): Record<string, string> {
  const { x, y, scale, height, radius } = frame
  const { offsetWidth, offsetHeight } = page
  return {
    transform: `translate(${x}px, ${y}px) scale(${scale}) translate(${-offsetWidth / 2}px, ${-height / 2}px)`,
    clipPath: `inset(0 0 ${offsetHeight - height}px round ${radius}px)`,
  }
}

/** Lets a person draw the page to the side or down, and so back to where it came from. */
function takeDrags(
  page: HTMLElement,
  route: Route,
  drawn: RefObject<ContainerFrame | undefined>,
): () => void {
  // Kept between drags, so that a new drag can stop the return that the last one started.
  let stopReturning: (() => void) | undefined
  let direction: Offset
  let hold: Offset
  let way: Offset
  return onDrag(page, {
    accepts({ x, y }, { target, clientX, clientY }) {
      const { left, top } = page.getBoundingClientRect()
      hold = { x: clientX - left, y: clientY - top }
      const side = getComputedStyle(page).direction === 'rtl' ? -1 : 1
      // A drag counts as sideways if it is flat enough: 10 across and 3 down is, as 3 is at most
      // 4. With 10 across and 5 down it is tried as a downward drag, and refused below for being
      // too slanted. For right-to-left text, `side` mirrors this.
      direction = Math.abs(y) <= 0.4 * x * side ? { x: side, y: 0 } : { x: 0, y: 1 }
      const content = scrollerAround(target as Element, direction.x === 0 ? 'y' : 'x', page)
      if (direction.x !== 0) return !content
      // An upward drag fails here too, as `0.4 * y` is then negative. Content that is scrolled
      // down keeps the gesture for itself.
      return Math.abs(x) <= 0.4 * y && !content?.scrollTop
    },
    onStart() {
      way = { x: 0, y: 0 }
      stopReturning?.()
      page.classList.remove('at-rest')
    },
    onMove({ x, y }) {
      way = { x: way.x + x, y: way.y + y }
      drawn.current = drawnFrame(page, hold, direction, way)
      Object.assign(page.style, stylesOf(page, drawn.current))
    },
    onEnd(velocity) {
      // A flick counts as extra way: 120 with a velocity of 400 makes 160 and closes, while 180
      // with -400 makes 140 and returns.
      const leaves = wayAlong(direction, way) + 0.1 * wayAlong(direction, velocity) >= 150
      // A route that isn't free goes back to its place even after a long drag, though `goBack` is
      // still called. Clearing `drawn` makes a later closing start from the whole page.
      if (!leaves || !route.isFree) {
        stopReturning = returnToPlace(page, drawn.current!)
        drawn.current = undefined
      }
      if (leaves) void route.goBack()
    },
  })
}

/** Gives a way to stop it. */
function returnToPlace(page: HTMLElement, drawn: ContainerFrame): () => void {
  // The share of the drag that is left: 1 is the drawn frame, 0 the whole page.
  const distance = new AnimatedNumber(1)
  const unfollow = distance.follow((share) => {
    Object.assign(page.style, stylesOf(page, between(wholeFrame(page), drawn, share)))
    page.classList.toggle('at-rest', share === 0)
  })
  distance.springTo(0, springOf(250))
  // Unfollows first, so that the jump to 0 doesn't put the page in its place and mark it as at
  // rest while a new drag begins.
  return () => {
    unfollow()
    distance.jumpTo(0)
  }
}
