/** Returns the texts of the QR codes in a picture. Throws if the file isn't a picture. */
export async function readQrCodes(picture: Blob): Promise<string[]> {
  const [{ decodeQRBatch }, image] = await Promise.all([
    import('qr/decode.js'),
    drawPicture(picture),
  ])
  const { width, height } = image
  const limits = { effort: Infinity, timeLimit: 2000 }
  const [codes = []] = await decodeQRBatch([image], { maxSize: { width, height }, ...limits })
  return codes.filter((code) => typeof code === 'string')
}

async function drawPicture(picture: Blob): Promise<ImageData> {
  const whole = await createImageBitmap(picture)
  const scale = Math.min(maxSidePixels / Math.max(whole.width, whole.height), 1)
  const [width, height] = [Math.ceil(whole.width * scale), Math.ceil(whole.height * scale)]
  const drawing = new OffscreenCanvas(width, height).getContext('2d')!
  // A white background for transparent pictures.
  drawing.fillStyle = 'white'
  drawing.fillRect(0, 0, width, height)
  drawing.drawImage(whole, 0, 0, width, height)
  whole.close()
  return drawing.getImageData(0, 0, width, height)
}

/** Larger photos are scaled down, since they would only take more time. */
const maxSidePixels = 4000
