import { useEffect, useRef, useState } from 'react'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { useRouteSettled } from '../../../kit/routes/use-route-settled.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { pickQrCode } from '../../elements/qr/picker.ts'
import { parseQrPayload } from '../../platform/operations/qr-sign-in.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { cameraProvider } from './camera.ts'
import { watchCodes } from './watch-codes.ts'

/** Runs the camera while the page is visible, and closes the page with the first sign-in code from camera or album. */
export function useScanner() {
  const { notifier } = useContainer()
  const { route, isLeaving } = useRoute()
  const provider = cameraProvider(route.id)
  const camera = notifier(provider)
  const state = useProvider(provider)
  const video = useRef<HTMLVideoElement>(null)
  /** When another QR code than one for signing in was last scanned; null after two seconds. */
  const [invalidAt, setInvalidAt] = useState<number | null>(null)
  const isPicking = useRef(false)
  const isVisible = useProvider(appVisibleProvider)
  const isWanted = useRouteSettled() && isVisible && !isLeaving

  useEffect(() => {
    if (!isWanted) return
    const start = () => void camera.start()
    // A refused permission is not requested again each time the page becomes visible.
    if (camera.state.error !== 'permission') start()
    const unfollow = followPermission(start)
    return () => {
      unfollow()
      camera.stop()
    }
  }, [camera, isWanted])

  useEffect(() => {
    if (state.phase !== 'running' || !video.current) return
    video.current.srcObject = camera.stream
    return watchCodes(video.current, (text) => {
      const payload = parseQrPayload(text)
      if (payload) route.close(payload)
      else setInvalidAt(performance.now())
    })
  }, [camera, route, state.phase])

  useEffect(() => {
    if (invalidAt === null) return
    const timer = setTimeout(() => setInvalidAt(null), 2000)
    return () => clearTimeout(timer)
  }, [invalidAt])

  const pickFromAlbum = async () => {
    if (isPicking.current || isLeaving) return
    isPicking.current = true
    const payload = await notifier(taskRunnerProvider).safeRun(() =>
      pickQrCode((codes) => codes.map(parseQrPayload).find(Boolean) ?? null),
    )
    isPicking.current = false
    if (payload) route.close(payload)
  }
  return { ...state, camera, video, sawInvalid: invalidAt !== null, pickFromAlbum }
}

/** Calls `onAllowed` when the camera is allowed in the browser's settings. Returns a function that ends this. */
function followPermission(onAllowed: () => void): () => void {
  const following = new AbortController()
  const follow = async () => {
    const permission = await navigator.permissions.query({ name: 'camera' })
    const tell = () => permission.state !== 'denied' && onAllowed()
    permission.addEventListener('change', tell, { signal: following.signal })
    // The camera may have been allowed while this page was hidden.
    if (permission.state === 'granted' && !following.signal.aborted) onAllowed()
  }
  // Some browsers can't query this permission. There, the person presses Retry.
  follow().catch(() => {})
  return () => following.abort()
}
