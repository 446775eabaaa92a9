import { type ReactNode, useLayoutEffect } from 'react'
import { stopAll } from '../common/stop-all.ts'
import { onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { useRoute } from '../routes/route-context.ts'
import { Scrim } from '../routes/scrim.tsx'
import { useComingAndGoing } from '../routes/use-coming-and-going.ts'
import { usePresenceStyles } from '../routes/use-presence-styles.ts'
import { fling } from '../scroll/fling.ts'
import { SheetProvider } from '../shell/sheet-provider.tsx'
import { ElevatedSurfaceTheme } from '../theme/theme.tsx'
import { presenting } from './sheet-springs.ts'
import { SnapSheetMotion } from './snap-sheet-motion.ts'
import './snap-sheet.css'

interface SnapSheetProps {
  /** Whether it rises only as high as its content. Otherwise the content fills it. */
  fitsContent: boolean
  children: ReactNode
}

/** A sheet at the bottom of the window, which is dragged up to the height of its content, or down to close it. */
export function SnapSheet({ fitsContent, children }: SnapSheetProps) {
  const { route, panel } = useRoute()
  const { presence, titleId } = route

  useComingAndGoing((end) => presenting(presence.value, end, 0))

  usePresenceStyles(panel, rising)

  useLayoutEffect(() => {
    const sheet = panel.current!
    const motion = new SnapSheetMotion(sheet, route, fitsContent)
    return stopAll(takeDrags(sheet, motion), takeWheel(sheet, motion), () => motion.dispose())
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
            tabIndex={-1}
            aria-labelledby={titleId}
          >
            <div className="snap-sheet-content" data-fills={!fitsContent}>
              <SheetProvider type="bottomSheet">{children}</SheetProvider>
            </div>
          </div>
        </div>
      </ElevatedSurfaceTheme>
    </>
  )
}

/** Moves the sheet by its height and the gap below it. */
const rising = (presence: number) => ({
  transform: `translateY(calc(${1 - presence} * (100% + 9px)))`,
})

/** A drag that begins in scrolled content only scrolls that. Any other moves the sheet first. */
function takeDrags(sheet: HTMLElement, motion: SnapSheetMotion): () => void {
  let content: Element | undefined
  return onDrag(sheet, {
    accepts({ x, y }, { target }) {
      content = scrollerAround(target as Element, 'y', sheet)
      return Math.abs(y) >= Math.abs(x) && !(content && content.scrollTop > 0)
    },
    onStart: () => motion.hold(),
    onMove: ({ y }) => motion.dragBy(-y, content),
    onEnd({ y }) {
      const scrolls = content && content.scrollTop > 0
      if (scrolls) fling(content!, 'y', -y)
      motion.release(scrolls ? 0 : -y)
    },
  })
}

/** Turning a mouse wheel first opens the sheet, and then scrolls its content; and the other way round. */
function takeWheel(sheet: HTMLElement, motion: SnapSheetMotion): () => void {
  let latest = -Infinity
  const turn = (event: WheelEvent) => {
    // Zooming or horizontal scrolling.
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
