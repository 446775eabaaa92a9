/*
 * Keeps an edit menu in step with a text's selection and takes it away in two stages. `look` reads
 * bounds and actions together; `followText` calls for a new look or closes the menu. Closing first
 * makes the menu inert while it fades, and only then does a timer call `onGone`, so that the owner
 * can unmount it.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { BannerQueue } from '../../banners/banner-queue.ts'
import { stopAll } from '../../common/stop-all.ts'
import { isCovered } from '../../gestures/on-drag.ts'
import { motionDuration } from '../../motion/reduced-motion.ts'
import { routeOf } from '../../routes/route-context.ts'
import { useUiLocalizations } from '../../shell/ui-localizations.ts'
import { ElevatedSurfaceTheme, isElevated } from '../../theme/theme.tsx'
import { textActions } from './actions.ts'
import { EditMenu } from './edit-menu.tsx'
import { takeEditMenuKeys } from './keys.ts'
import { selectionBounds } from './selection-bounds.ts'

interface TextSelectionMenuProps {
  text: HTMLElement
  banners: BannerQueue
  onGone: () => void
}

/** The edit menu of one text, which follows its selection until the person does something else. */
export function TextSelectionMenu({ text, banners, onGone }: TextSelectionMenuProps) {
  const texts = useUiLocalizations()
  const [isClosed, setIsClosed] = useState(false)
  const look = () => ({
    selection: selectionBounds(text),
    items: textActions(text, texts, {
      onDone: () => setIsClosed(true),
      onPasteRefused: () => banners.show(texts.pasteRefused, 'warning'),
    }),
  })
  const [{ items, selection }, setShown] = useState(look)
  // Without any action at the start, nothing is drawn, but the timer still runs and reports the
  // menu gone.
  const isLeaving = isClosed || items.length === 0

  const update = useEffectEvent(() => {
    const now = text.isConnected && !isCovered(text) ? look() : undefined
    // An empty look isn't stored, so the menu fades out with the items it had.
    if (now?.items.length) setShown(now)
    else setIsClosed(true)
  })
  const leave = useEffectEvent(onGone)
  // When `isLeaving` turns true, the cleanup of `followText` runs before the timer starts, so keys
  // reach the text again during the fade.
  useEffect(() => {
    if (!isLeaving)
      return followText(
        text,
        () => update(),
        () => setIsClosed(true),
      )
    const timer = setTimeout(() => leave(), motionDuration(150))
    return () => clearTimeout(timer)
  }, [text, isLeaving])

  if (items.length === 0) return null
  const menu = <EditMenu items={items} selection={selection} isLeaving={isLeaving} />
  return isElevated(text) ? <ElevatedSurfaceTheme>{menu}</ElevatedSurfaceTheme> : menu
}

function followText(text: HTMLElement, update: () => void, close: () => void): () => void {
  const listening = new AbortController()
  // Scroll events of inner elements don't bubble; only capturing lets the window hear them.
  const options = { signal: listening.signal, capture: true, passive: true }
  const closeFromOutside = ({ target }: Event) => {
    if (!(target instanceof Element && target.closest('.edit-menu'))) close()
  }
  for (const type of ['pointerdown', 'wheel', 'input', 'focusout']) {
    addEventListener(type, closeFromOutside, options)
  }
  // "Select" and "Select all" don't close the menu: the selection they change brings the new
  // actions through here.
  for (const type of ['selectionchange', 'scroll', 'resize'])
    addEventListener(type, update, options)
  // Closes the menu when the text's page is closed or covered.
  const route = routeOf(text)
  // The layer lets the way back close the menu instead of leaving the page. A text outside a route
  // has neither of the last two.
  return stopAll(
    () => listening.abort(),
    takeEditMenuKeys(text, close),
    route?.addLayer(close),
    route?.navigator.follow(() => route.navigator.top === route || close()),
  )
}
