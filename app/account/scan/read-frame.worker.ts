import decodeQR from 'qr/decode.js'

/** The text of the code in a frame of the camera; null when there is none. */
export type FrameAnswer = string | null

const canvas = new OffscreenCanvas(0, 0)
const drawing = canvas.getContext('2d', { willReadFrequently: true })!

addEventListener('message', ({ data }: MessageEvent<ImageBitmap>) => postMessage(read(data)))

function read(frame: ImageBitmap): FrameAnswer {
  const { width, height } = frame
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
  drawing.drawImage(frame, 0, 0)
  frame.close()
  const image = drawing.getImageData(0, 0, width, height)
  try {
    return decodeQR(image, { timeLimit: 60 })
  } catch {
    // That is how it says that it has found none.
    return null
  }
}
