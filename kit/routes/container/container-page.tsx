/*
 * Connects a page that grows out of an element to its `ContainerMotion`, which decides on its
 * frames, and to the `ContainerView` that this motion shows them on. `useComingAndGoing` gets its
 * simulations from the motion. Drags pass through a `DragFollower`, whose springy place becomes a
 * frame for `dragTo`. On release, the motion first gets the velocity and starts the way back, and
 * then the route may be asked to close.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { Offset } from '../../common/geometry.ts'
import { stopAll } from '../../common/stop-all.ts'
import { DragFollower } from '../../gestures/drag-follower.ts'
import { isCovered, onDrag } from '../../gestures/on-drag.ts'
import { scrollerAround } from '../../gestures/scroller-around.ts'
import { still } from '../../gestures/velocity.ts'
import { springOf } from '../../motion/spring.ts'
import { PageShade } from '../page-shade.tsx'
import type { Route } from '../route.ts'
import { useRoute } from '../route-context.ts'
import { useComingAndGoing } from '../use-coming-and-going.ts'
import { draggedFrame, frameOf, wayAlong } from './frame.ts'
import { ContainerMotion } from './motion.ts'
import { ContainerView } from './view.ts'
import './container-page.css'

interface ContainerPageProps {
  /** Contains the element that the page grows out of. */
  holder: HTMLElement
  children: ReactNode
}

/** A page that grows out of an element of the page below, and shrinks back into it. */
export function ContainerPage({ holder, children }: ContainerPageProps) {
  const { route, panel } = useRoute()

  const motion = useRef<ContainerMotion>(undefined)

  // Fills `motion.current`, which the callback below takes for granted. It stands above that hook
  // because React runs the layout effects of a component in their order.
  useLayoutEffect(() => {
    const page = panel.current!
    const view = new ContainerView(page, holder)
    const moving = new ContainerMotion(route, view)
    motion.current = moving
    return stopAll(takeDrags(page, route, view, moving), () => moving.dispose())
  }, [route, panel, holder])

  useComingAndGoing((end) => (end === 1 ? motion.current!.open() : motion.current!.close()))

  return (
    <>
      <PageShade />
      <div className="container-frame">
        <div className="container-copy" inert />
        <div
          ref={panel}
          className="container-page"
          role="group"
          tabIndex={-1}
          aria-labelledby={route.titleId}
        >
          {children}
        </div>
      </div>
    </>
  )
}

/** Lets a person close the page by dragging it to the side or down. */
function takeDrags(
  page: HTMLElement,
  route: Route,
  view: ContainerView,
  motion: ContainerMotion,
): () => void {
  let direction: Offset
  let hold: Offset
  let way: Offset
  const frameAt = (place: Offset) => draggedFrame(view.size, hold, direction, place)
  // Once the route is leaving, `dragTo` would replace the frames of the closing motion, so late
  // movements of the follower are dropped.
  const follower = new DragFollower((place) => route.isLeaving || motion.dragTo(frameAt(place)))
  const stopDragging = onDrag(page, {
    fingerSlop: 10,
    accepts({ x, y }, { target, clientX, clientY }) {
      // A page can be caught again while it returns from a drag, but not while it opens or lies
      // under another route.
      if (route.above || !(route.isSettled || motion.isDragged)) return false
      const { left, top } = page.getBoundingClientRect()
      hold = { x: clientX - left, y: clientY - top }
      const side = getComputedStyle(page).direction === 'rtl' ? -1 : 1
      direction = Math.abs(y) <= 0.4 * x * side ? { x: side, y: 0 } : { x: 0, y: 1 }
      const content = scrollerAround(target as Element, direction.x === 0 ? 'y' : 'x', page)
      if (direction.x !== 0) return !content
      return Math.abs(x) <= 0.4 * y && !content?.scrollTop
    },
    onStart() {
      way = still
      // `frameAt` relies on `view.size`, so the page is measured before the follower sets off.
      view.measure()
      follower.startAt(way)
    },
    onMove(step) {
      // Compares identity, not values: `way` is the `still` object itself until the first step
      // replaces it, so only that step gets the softer spring.
      const spring = way === still ? firstSpring : undefined
      way = { x: way.x + step.x, y: way.y + step.y }
      follower.moveTo(way, spring)
    },
    onEnd(velocity) {
      const { place, velocity: speed } = follower
      follower.stop()
      // A route closed in mid-drag already has its closing motion, and needs neither a release nor
      // another step back.
      if (route.isLeaving) return
      const moment = 0.001
      const now = frameAt(place)
      // The velocity of each part of the frame comes from comparing two frames 0.001 seconds
      // apart. With 500 pixels of width and a sideways speed of 1000, the page is 1 pixel further
      // in `next`; within the free 300 pixels, its scale thus changes by about -1.33 per second.
      const next = frameAt({ x: place.x + speed.x * moment, y: place.y + speed.y * moment })
      // Must come before `goBack`, since `close` passes this velocity on to the chase. If a guard
      // objects, the return begun here simply goes on.
      motion.release(frameOf((part) => (next[part] - now[part]) / moment))
      // Measures the way of the pointer, not the place of the follower, which may lag behind.
      const leaves = wayAlong(direction, way) + 0.1 * wayAlong(direction, velocity) >= 150
      if (leaves && !isCovered(page)) void route.goBack()
    },
  })
  return stopAll(stopDragging, () => follower.stop())
}

/** The spring for the first movement of a drag, which is softer. */
const firstSpring = springOf(200)
