/*
 * Renders the banners of a queue in a popover that stays above other popovers. The queue holds the
 * state: the host subscribes to it and tells it how many banners fit, and taps and drags call its
 * `dismiss`, which marks a banner as leaving. A leaving banner is inert while it fades, and gives
 * back a focus it had taken. Dragging moves the element by styles of its own, without a render.
 */
import {
  type FocusEvent,
  type MouseEvent,
  type PointerEvent,
  type RefCallback,
  useCallback,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from 'react'
import { stopAll } from '../common/stop-all.ts'
import { moveFocus } from '../focus/focus-moved-by-key.ts'
import { followPress } from '../gestures/follow-press.ts'
import { onDrag } from '../gestures/on-drag.ts'
import { rubberBand } from '../gestures/rubber-band.ts'
import { LiquidGlassFade } from '../glass/fade.tsx'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { cssEasing } from '../motion/css-easing.ts'
import { springCurve } from '../motion/curve.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import { useIsMobileView } from '../shell/view-scope.ts'
import { FailureBoundary } from '../status/failure-boundary.tsx'
import { BannerGlass } from './banner-glass.tsx'
import type { Banner, BannerQueue } from './banner-queue.ts'
import '../shell/insets.css'
import './banner-host.css'
import './level-colors.css'

interface BannerHostProps {
  banners: BannerQueue
  /** Pixels between the system's top inset and the first banner. */
  topOffset?: number
}

/** Shows the banners at the top of the window. Each can be flicked away, and stays for as long as it is held. */
export function BannerHost({ banners, topOffset = 0 }: BannerHostProps) {
  // React compares the snapshots by identity, so the queue must return the same array until
  // something changes.
  const shown = useSyncExternalStore(banners.follow, () => banners.banners)
  const isMobile = useIsMobileView()
  useLayoutEffect(() => {
    banners.showAtMost(isMobile ? 1 : 3)
  }, [banners, isMobile])
  return (
    <div
      ref={stayOnTop}
      popover="manual"
      className="banners"
      data-stacked={!isMobile}
      aria-live="polite"
      style={{ '--top-offset': `${topOffset}px`, '--arrival': arrival }}
    >
      {shown.map((banner) => (
        <LiquidGlassFade key={banner.id} className="banner-slot" inert={banner.leaving}>
          <FailureBoundary>
            <BannerView banner={banner} banners={banners} />
          </FailureBoundary>
        </LiquidGlassFade>
      ))}
    </div>
  )
}

/** The bars of a moving page are in the browser's top layer, where the latest popover covers the others. */
const stayOnTop: RefCallback<HTMLElement> = (banners) => {
  // True while a rise is pending, so that several popovers opened in one go cause a single rise.
  let isCovered = false
  // Hiding and showing the popover again makes it the latest in the top layer.
  const rise = () => {
    isCovered = false
    banners!.hidePopover()
    banners!.showPopover()
  }
  const follow = ({ target, newState }: ToggleEvent) => {
    // The rise toggles the banners' own popover. Without the first check it would set off another
    // rise, and so on without end.
    if (target === banners || newState === 'closed' || isCovered) return
    isCovered = true
    // The event precedes the opening of the other popover, so the rise waits for the running
    // script to finish.
    queueMicrotask(rise)
  }
  banners!.showPopover()
  // The event doesn't bubble, so the document has to listen in the capture phase.
  document.addEventListener('beforetoggle', follow, true)
  return () => document.removeEventListener('beforetoggle', follow, true)
}

/**
 * Critical damping would be 2 × √256 = 32. At 27.2 the ratio is 0.85, so a banner slightly
 * overshoots before it rests.
 */
const spring = { mass: 1, stiffness: 256, damping: 27.2 }
const arrival = cssEasing(springCurve(spring, 0.5))

function BannerView({ banner, banners }: { banner: Banner; banners: BannerQueue }) {
  const { id, text, level, onTap } = banner
  // The callback must stay the same between renders. A new one would make React detach the old
  // ref, which ends a drag in progress.
  const takeDrags: RefCallback<HTMLElement> = useCallback(
    (element) => onDragAway(element!, () => banners.dismiss(id)),
    [banners, id],
  )
  const onFocus = useBorrowedFocus(banner)
  const look = {
    ref: takeDrags,
    className: 'surface level-colors banner',
    'data-level': level,
    // The hold begins with the press itself, and the function that `hold` returns releases it when
    // the press ends.
    onPointerDown: ({ nativeEvent }: PointerEvent) =>
      followPress(nativeEvent, { onEnd: banners.hold() }),
    // Keeps the keyboard focus where it is.
    onMouseDown: (event: MouseEvent) => event.preventDefault(),
  }
  const content = (
    <>
      <BannerGlass level={level} />
      <span className="text">{text}</span>
    </>
  )
  if (!onTap) return <p {...look}>{content}</p>
  const tap = () => {
    // The banner is dismissed first, so it goes even if `onTap` throws.
    banners.dismiss(id)
    onTap()
  }
  return (
    <button {...look} type="button" onClick={tap} onFocus={onFocus}>
      {content}
    </button>
  )
}

/** When a focused banner leaves, the focus returns to the element that had it before. */
function useBorrowedFocus({ leaving }: Banner) {
  const borrowed = useRef<{ banner: Element; previous: EventTarget | null }>(undefined)
  useLayoutEffect(() => {
    // If the focus has moved on from the banner in the meantime, it is left where it is.
    if (!leaving || borrowed.current?.banner !== document.activeElement) return
    const { previous } = borrowed.current
    if (previous instanceof HTMLElement) moveFocus(previous)
  }, [leaving])
  return ({ target, relatedTarget }: FocusEvent) => {
    // There is no related target when, for instance, the focus comes back from another window. The
    // element remembered earlier is kept then.
    borrowed.current = {
      banner: target,
      previous: relatedTarget ?? borrowed.current?.previous ?? null,
    }
  }
}

/** Lets a banner follow the pointer up and down, and dismisses it when it is flung upwards or dragged far enough. */
function onDragAway(element: HTMLElement, dismiss: () => void): () => void {
  const drag = new AnimatedNumber()
  // The distance by the pointer. It differs from `drag.value` below the resting place, where the
  // banner lags behind.
  let way = 0
  const stopFollowing = followWithStyles(element, drag, (y) => ({ translate: `0 ${y}px` }))
  const stopDragging = onDrag(element, {
    accepts: ({ x, y }) => Math.abs(y) > Math.abs(x),
    onStart() {
      // A banner caught on its way back is dragged on from where it is, without a jump.
      way = drag.value
    },
    onMove({ y }) {
      way += y
      // Upwards the banner follows the pointer exactly, downwards it is held back by the rubber
      // band.
      drag.jumpTo(way < 0 ? way : rubberBand(way, 40))
    },
    onEnd({ y: velocity }) {
      const top = element.closest('.banners')!.getBoundingClientRect().top
      // Upwards is negative. With the top at 8 and a height of 48, a banner released 28 pixels or
      // more above its place is dismissed, however slowly it moves.
      if (velocity <= -700 || drag.value <= -(top + element.offsetHeight) / 2) return dismiss()
      // A downward speed is dropped, so that the banner doesn't swing further down before it
      // returns.
      drag.play(new SpringSimulation(spring, drag.value, 0, Math.min(velocity, 0)))
    },
  })
  // This becomes the cleanup of the ref, so the listeners go with the element.
  return stopAll(stopFollowing, stopDragging)
}
