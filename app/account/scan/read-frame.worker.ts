import decodeQR from 'qr/decode.js'

/** The text of the QR code in a video frame; null without one. */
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
    // `decodeQR` throws when it finds no QR code.
    return null
  }
}
