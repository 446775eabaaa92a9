/*
 * Opens a popup as a route of the navigator, lets it grow out of its anchor and shrink back. The
 * route's presence, from 0 to 1, drives this: it runs evenly in time, and each change redraws the
 * morph. Layout effects place the box before it is painted and tie it to its route; when they are
 * undone while the route is leaving, the popup reports that it is gone. That report sets off
 * `onGone` and, with a source image, lets the picked action run.
 */
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { followSizes } from '../common/follow-sizes.ts'
import type { Edges } from '../common/geometry.ts'
import { stopAll } from '../common/stop-all.ts'
import type { LiquidGlassPane } from '../glass/drawing/pane.ts'
import { LiquidGlassFade } from '../glass/fade.tsx'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { curves } from '../motion/curve.ts'
import { CurveSimulation } from '../motion/curve-simulation.ts'
import type { BaseNavigator, View } from '../routes/base-navigator.tsx'
import type { Route } from '../routes/route.ts'
import { useRoute } from '../routes/route-context.ts'
import { useComingAndGoing } from '../routes/use-coming-and-going.ts'
import { ChromeScope } from '../shell/chrome-scope.tsx'
import { useIsPageActive } from '../shell/page-activity.ts'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import { ElevatedSurfaceTheme, useTheme } from '../theme/theme.tsx'
import { blobOf, edgesOf, relativeTo } from './blob.ts'
import { PopupMorph } from './morph.ts'
import { openSeconds, returnSeconds } from './morph-frames.ts'
import { placePopup } from './placement.ts'
import { Popup, type PopupOptions, PopupScope } from './popup.ts'
import '../shell/insets.css'
import './anchored-popup.css'

/**
 * Shows a view over its anchor. The view may close with the picked action, which runs once the popup has shrunk back
 * into the anchor; `onGone` is called just before.
 */
export function showAnchoredPopup(
  navigator: BaseNavigator,
  view: View<() => void>,
  options: PopupOptions,
  onGone?: () => void,
): Popup {
  const gone = Promise.withResolvers<void>()
  const popup = new Popup(options, () => gone.resolve())
  const frame = (content: ReactNode) => {
    const layer = <PopupLayer popup={popup}>{content}</PopupLayer>
    return options.elevated ? <ElevatedSurfaceTheme>{layer}</ElevatedSurfaceTheme> : layer
  }
  const closed = navigator.open('popup', view, frame, { isModal: options.modal })
  // Registered before the wait below, so that `onGone` runs ahead of the picked action when both
  // hang on the same promise.
  void gone.promise.then(onGone)
  void closed.then(async (picked) => {
    // Without a source image the action doesn't wait for the popup to be gone, but runs as soon as
    // `closed` settles.
    if (options.sourceImage) await gone.promise
    picked?.()
  })
  return popup
}

function PopupLayer({ popup, children }: { popup: Popup; children: ReactNode }) {
  const { route } = useRoute()
  const { sourceImage, sourceColor, bareSource } = popup.options
  const box = useRef<HTMLDivElement>(null)
  const isActive = useIsPageActive()
  const glass = useLiquidGlass()
  const scheme = useTheme().colorScheme
  const pane = useRef<LiquidGlassPane>(null)
  // Reads the glass and colour scheme of the latest render, so that a change of theme doesn't
  // rebuild the morph, whose effect depends only on the popup and route.
  const glassNow = useEffectEvent(
    () => glass && pane.current && { glass, scheme, pane: pane.current },
  )

  // Closing takes its full time, however far the popup had opened.
  useComingAndGoing((end) => {
    const seconds = end === 1 ? openSeconds : sourceImage ? returnSeconds : 0.2
    // Starts from wherever the presence is: a closing without a source image that begins at 0.4
    // runs from 0.4 to 0 in 200 milliseconds.
    return new CurveSimulation(curves.linear, seconds * 1000, route.presence.value, end)
  })
  useLayoutEffect(() => {
    const morph = new PopupMorph(box.current!, popup, () => glassNow())
    return present(box.current!, morph, popup, route)
  }, [popup, route])
  useLayoutEffect(() => closeFromOutside(box.current!.closest('.route')!, route), [route])
  useLayoutEffect(() => {
    // A change of layout renders the page anew, without the anchor that the popup would shrink into.
    const hasLostAnchor = sourceImage && !popup.options.anchor()
    if (isActive && !hasLostAnchor) return
    // Closes without an action, and the jump to 0 skips the way back.
    route.close(null)
    route.presence.jumpTo(0)
  }, [popup, sourceImage, route, isActive])

  return (
    <ChromeScope>
      {route.isModal && (
        <Barrier onDismiss={(click) => popup.isPartOfOpening(click) || route.close(null)} />
      )}
      <div className="popup-area">
        <div
          ref={box}
          className="glass-fade popup"
          style={{ '--source': bareSource ? 'transparent' : sourceColor }}
        >
          <div className="popup-shadow" />
          <LiquidGlassFade className="popup-glass">
            <LiquidGlass ref={pane} style="menu" />
          </LiquidGlassFade>
          <svg className="popup-outline" aria-hidden="true">
            <path />
          </svg>
          <div className="popup-picture" />
          <div className="popup-content">
            <PopupScope value={popup}>{children}</PopupScope>
          </div>
        </div>
      </div>
    </ChromeScope>
  )
}

/**
 * A button that takes no focus: it is out of the tab order, and preventing the mousedown leaves
 * the focus where it was.
 */
function Barrier({ onDismiss }: { onDismiss: (click: MouseEvent) => void }) {
  return (
    <button
      type="button"
      className="popup-barrier"
      tabIndex={-1}
      aria-label={useUiLocalizations().close}
      onMouseDown={(event) => event.preventDefault()}
      onClick={({ nativeEvent }) => onDismiss(nativeEvent)}
    />
  )
}

/** Closes the popup by a press or scroll where no scrim is: beside the navigator, or all around a non-modal popup. */
function closeFromOutside(layer: Element, route: Route): () => void {
  const listening = new AbortController()
  const close = ({ target }: Event) => layer.contains(target as Node) || route.close(null)
  for (const type of ['pointerdown', 'wheel']) {
    addEventListener(type, close, { signal: listening.signal, capture: true, passive: true })
  }
  return () => listening.abort()
}

/** Positions the popup's box, and draws its morph by the route's presence. */
function present(box: HTMLElement, morph: PopupMorph, popup: Popup, route: Route): () => void {
  popup.route = route
  const room = box.parentElement!
  const show = () => morph.show(route.presence.value, route.isLeaving)
  let anchor = blobOf(new DOMRect())
  // The corner chosen for a room of this size. It is handed back to `placePopup` when only the box
  // changes, and dropped when the room does, which also looks up the anchor again.
  let pin: { right: number; top: number; area: DOMRect } | undefined

  const place = () => {
    const area = new DOMRect(0, 0, room.offsetWidth, room.offsetHeight)
    // From viewport to room coordinates: an edge at 120 in a room that begins at 100 lies at 20.
    const inRoom = (edges: Edges) => relativeTo(blobOf(edges), room.getBoundingClientRect())
    if (area.width !== pin?.area.width || area.height !== pin.area.height) {
      const found = popup.options.anchor()
      if (found) anchor = inRoom(found)
      pin = undefined
    }
    const { offsetWidth: width, offsetHeight: height } = box
    const { placement } = popup.options
    const avoid = popup.options.avoid && edgesOf(inRoom(popup.options.avoid))
    const wanted = { placement, anchor: edgesOf(anchor), area, avoid }
    const corner = placePopup(wanted, { width, height }, pin)
    pin ??= { ...corner, area }
    // Set from the right, so that the right edge stays when the box changes its width: a corner at
    // 380 in a room 400 wide gives 20px.
    box.style.right = `${area.width - corner.right}px`
    box.style.top = `${corner.top}px`
    morph.place(blobOf(new DOMRect(corner.right - width, corner.top, width, height)), anchor)
    // The presence may be at rest, and then nothing else would draw the new place.
    show()
  }

  place()
  return stopAll(followSizes([room, box], place), route.presence.follow(show), () => {
    // An effect that is only set up anew, with the route still open, doesn't count as gone.
    if (route.isLeaving) popup.onGone()
  })
}
