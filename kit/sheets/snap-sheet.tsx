import { type ReactNode, useLayoutEffect } from 'react'
import { onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { FrictionSimulation } from '../motion/friction-simulation.ts'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import { useRoute } from '../routes/route-context.ts'
import { Scrim } from '../routes/scrim.tsx'
import { useComingAndGoing } from '../routes/use-coming-and-going.ts'
import { SheetProvider } from '../shell/sheet-provider.tsx'
import { ElevatedSurfaceTheme } from '../theme/theme.tsx'
import { presenting, SnapSheetMotion } from './snap-sheet-motion.ts'
import './snap-sheet.css'

interface SnapSheetProps {
  /** Whether it rises only as high as its content. Otherwise the content fills it. */
  fitsContent: boolean
  children: ReactNode
}

/** Holds something at the lower end of the window, from where it is drawn as high as its content, or away. */
export function SnapSheet({ fitsContent, children }: SnapSheetProps) {
  const { route, panel } = useRoute()
  const { presence, titleId } = route

  useComingAndGoing((end) => presenting(presence.value, end, 0))

  useLayoutEffect(
    () =>
      followWithStyles(panel.current!, presence, (value) => ({
        translate: `0 ${(1 - value) * 100}%`,
      })),
    [presence, panel],
  )

  useLayoutEffect(() => {
    const sheet = panel.current!
    const motion = new SnapSheetMotion(sheet, route, fitsContent)
    const stopDragging = takeDrags(sheet, motion)
    const stopTurning = takeWheel(sheet, motion)
    return () => {
      stopDragging()
      stopTurning()
      motion.dispose()
    }
  }, [route, panel, fitsContent])

  return (
    <>
      <Scrim />
      <ElevatedSurfaceTheme>
        <div className="snap-sheet-room">
          <div
            ref={panel}
            className="surface snap-sheet"
            role="dialog"
            data-fits-content={fitsContent}
            tabIndex={-1}
            aria-labelledby={titleId}
          >
            <SheetProvider type="bottomSheet">{children}</SheetProvider>
          </div>
        </div>
      </ElevatedSurfaceTheme>
    </>
  )
}

function takeDrags(sheet: HTMLElement, motion: SnapSheetMotion): () => void {
  let content: Element | undefined
  return onDrag(sheet, {
    accepts({ x, y }, { target }) {
      content = scrollerAround(target as Element, 'y', sheet)
      if (Math.abs(x) > Math.abs(y) || (content && content.scrollTop > 0)) return false
      return y > 0 || !content || !motion.isOpen
    },
    onStart: () => motion.hold(),
    onMove: ({ y }) => motion.dragBy(-y, content),
    onEnd({ y }) {
      const scrolls = content && content.scrollTop > 0
      if (scrolls) throwContent(content!, -y)
      motion.release(scrolls ? 0 : -y)
    },
  })
}

/** Lets content go on as fast as a finger moved it, until it is touched again. */
function throwContent(content: Element, velocity: number): void {
  if (prefersReducedMotion()) return
  const place = new AnimatedNumber(content.scrollTop)
  const unfollow = place.follow((top) => {
    content.scrollTop = top
  })
  const stop = () => {
    unfollow()
    place.jumpTo(place.value)
  }
  place.play(new FrictionSimulation(place.value, velocity))
  content.addEventListener('pointerdown', stop, { once: true })
  content.addEventListener('wheel', stop, { once: true })
}

/** Turning a mouse wheel first opens the sheet, and then scrolls its content; and the other way round. */
function takeWheel(sheet: HTMLElement, motion: SnapSheetMotion): () => void {
  let latest = -Infinity
  const turn = (event: WheelEvent) => {
    // It zooms, or scrolls sideways.
    if (event.ctrlKey || Math.abs(event.deltaX) >= Math.abs(event.deltaY)) return
    const isNew = event.timeStamp - latest > 500
    latest = event.timeStamp
    const content = scrollerAround(event.target as Element, 'y', sheet)
    if (content && (content.scrollTop > 0 || (event.deltaY > 0 && motion.isOpen))) return
    event.preventDefault()
    if (isNew) motion.step(event.deltaY)
  }
  sheet.addEventListener('wheel', turn, { passive: false })
  return () => sheet.removeEventListener('wheel', turn)
}
