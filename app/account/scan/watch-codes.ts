import { logFailure } from '../../common/log/log.ts'
import type { FrameAnswer } from './read-frame.worker.ts'

/**
 * Calls `onCode` with the text of each QR code in the video, but never twice in a row with the same text. Returns a
 * function that ends this. Reads up to ten frames a second, one at a time.
 */
export function watchCodes(video: HTMLVideoElement, onCode: (text: string) => void): () => void {
  const reader = new Worker(new URL('./read-frame.worker.ts', import.meta.url), { type: 'module' })
  let isReading = false
  let latest: string | undefined

  const fail = (failure: unknown) => {
    isReading = false
    logFailure('QR code detection failed', failure)
  }
  const look = () => {
    if (isReading || video.readyState < video.HAVE_CURRENT_DATA) return
    isReading = true
    createImageBitmap(video).then((frame) => reader.postMessage(frame, [frame]), fail)
  }
  reader.addEventListener('error', ({ message }) => fail(message))
  reader.addEventListener('message', ({ data: text }: MessageEvent<FrameAnswer>) => {
    isReading = false
    if (text === null || text === latest) return
    latest = text
    onCode(text)
  })
  const clock = setInterval(look, 100)
  return () => {
    clearInterval(clock)
    reader.terminate()
  }
}
