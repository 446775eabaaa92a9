import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'
import type { ViewMessage } from '../../device/web-views.ts'
import type { Frame, FrameTrouble } from './browsing.ts'
import { listenToPage } from './messages.ts'

interface DocumentFrameProps {
  ref: RefObject<HTMLIFrameElement | null>
  frame: Frame
  title: string
  /** Whether the page must be usable by arrow keys alone. */
  isTelevision: boolean
  onMessage: (message: ViewMessage) => void
  onLoaded: () => void
  onTrouble: (trouble: FrameTrouble) => void
}

/** Shows one document of a website. It can't open windows or dialogs, nor navigate anything but itself. */
export function DocumentFrame({
  ref,
  frame,
  title,
  isTelevision,
  onMessage,
  onLoaded,
  onTrouble,
}: DocumentFrameProps) {
  const handleMessage = useEffectEvent(onMessage)
  const giveUp = useEffectEvent(onTrouble)
  const { src, isPage } = frame

  useLayoutEffect(() => {
    // The focus was lost with the previous frame.
    if (document.activeElement === document.body) ref.current!.focus({ preventScroll: true })
  }, [ref])
  useLayoutEffect(() => {
    if (!isPage) return
    const element = ref.current!
    const heard = new AbortController()
    let port: MessagePort | undefined
    // Browsers report no error for a frame that fails to load, so this waits for our script's first message.
    let timeout = setTimeout(() => giveUp('silent'), silenceTimeoutMs)
    const hurry = () => {
      clearTimeout(timeout)
      timeout = setTimeout(() => giveUp('silent'), silenceAfterLoadMs)
    }
    const stopWaiting = () => {
      heard.abort()
      clearTimeout(timeout)
    }
    // Only the first message is certain to come from our script.
    const greet = ({ source, origin, ports }: MessageEvent) => {
      if (source !== element.contentWindow || origin !== new URL(src).origin) return
      stopWaiting()
      port = ports[0]
      if (port) listenToPage(port, handleMessage, () => giveUp('tooMuch'))
      if (isTelevision) port?.postMessage(null)
    }
    addEventListener('message', greet, { signal: heard.signal })
    element.addEventListener('load', hurry, { signal: heard.signal })
    return () => {
      stopWaiting()
      port?.close()
    }
  }, [ref, src, isPage, isTelevision])

  return (
    <iframe
      ref={ref}
      src={src}
      title={title}
      // oxlint-disable-next-line react/iframe-missing-sandbox -- Its origin is never the app's.
      sandbox="allow-scripts allow-same-origin allow-forms"
      onLoad={onLoaded}
    />
  )
}

const silenceTimeoutMs = 12_000
const silenceAfterLoadMs = 3000
