import brandLogo from '../../elements/icons/brand-logo.svg'
import { darkModulesPath, QrMatrix } from '../../elements/qr/matrix.ts'
import { type Typesetter, typesetter } from './typesetter.ts'
import type { PosterWords } from './words.ts'

// The poster measures 300 × 500 units of three pixels each. All sizes below are in these units.
const [width, height, scale] = [300, 500, 3]
const [margin, cardInset, codeSide] = [20, 12, 84]

/** Draws the poster as a PNG. The mascot must be in the page, because its computed style gives colours and fonts. */
export async function drawInvitePoster(
  words: PosterWords,
  link: string,
  mascot: SVGElement,
): Promise<Blob> {
  const theme = getComputedStyle(mascot)
  const [ground, ink] = [
    theme.getPropertyValue('--primary'),
    theme.getPropertyValue('--on-primary'),
  ]
  const { fontFamily } = theme
  const [logo, pebbo] = await Promise.all([
    loadPicture(brandLogo),
    loadPicture(selfContainedUrl(mascot)),
    // A canvas doesn't wait for fonts. If loading fails, it uses the fallback font.
    document.fonts.load(`16px ${fontFamily}`, Object.values(words).join('')).catch(() => {}),
  ])
  const canvas = Object.assign(document.createElement('canvas'), {
    width: width * scale,
    height: height * scale,
  })
  const pen = canvas.getContext('2d')!
  const text = typesetter(pen, fontFamily)
  pen.scale(scale, scale)
  pen.clip(roundBox(0, 0, width, height, 24))
  pen.fillStyle = ground
  pen.fillRect(0, 0, width, height)
  pen.fillStyle = ink
  pen.globalAlpha = 0.14
  pen.fill(roundBox(width + 40 - 220, 150, 220, 220, 110))
  pen.globalAlpha = 1
  drawSticker(pen, pebbo, width - 192, 152, 192, 4)
  drawSticker(pen, logo, margin, 22, 28, 1.5)

  const room = width - 2 * margin
  text(words.brand, { size: 14, line: 28, weight: 600, color: ink }, room).draw(margin + 36, 22)
  const headline = text(
    words.headline,
    { size: 22, minSize: 17, line: 28, weight: 700, color: ink },
    room,
  )
  headline.draw(margin, 68)
  pen.globalAlpha = 0.86
  text(words.subtitle, { size: 12, line: 19, color: ink }, room).draw(margin, 74 + headline.height)
  pen.globalAlpha = 1
  drawCard(pen, text, words, link)

  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  if (!picture) throw new Error('The browser made no picture')
  return picture
}

/** Draws a picture with a white outline, since the brand's pictures have the colour of the background. */
function drawSticker(
  pen: Pen,
  picture: HTMLImageElement,
  left: number,
  top: number,
  side: number,
  rim: number,
): void {
  const outline = new OffscreenCanvas(side * scale, side * scale).getContext('2d')!
  outline.drawImage(picture, 0, 0, side * scale, side * scale)
  outline.globalCompositeOperation = 'source-in'
  outline.fillStyle = 'white'
  outline.fillRect(0, 0, side * scale, side * scale)
  for (let angle = 0; angle < 2 * Math.PI; angle += Math.PI / 8) {
    pen.drawImage(
      outline.canvas,
      left + rim * Math.cos(angle),
      top + rim * Math.sin(angle),
      side,
      side,
    )
  }
  pen.drawImage(picture, left, top, side, side)
}

/** Draws the card with the QR code. It is black on white in any theme, so that cameras can read it. */
function drawCard(pen: Pen, text: Typesetter, words: PosterWords, link: string): void {
  const left = margin + cardInset + codeSide + cardInset
  const room = width - margin - cardInset - left
  const color = 'rgb(0 0 0 / 0.6)'
  const column = [
    text(words.scan, { size: 12, minSize: 11, line: 16, color }, room),
    text(
      words.code,
      { size: 17, line: 26, weight: 600, spacing: 2, maxLines: 1, color: 'rgb(0 0 0 / 0.87)' },
      room,
    ),
    text(words.shortLink, { size: 11, minSize: 10, line: 14, maxLines: 2, color }, room),
  ]
  const columnHeight = column.reduce((sum, { height }) => sum + height + 4, -4)
  const cardHeight = Math.max(codeSide, columnHeight) + 2 * cardInset
  const middle = height - 18 - cardHeight / 2
  pen.fillStyle = 'white'
  pen.fill(roundBox(margin, middle - cardHeight / 2, width - 2 * margin, cardHeight, 20))
  let top = middle - columnHeight / 2
  for (const block of column) {
    block.draw(left, top)
    top += block.height + 4
  }

  const matrix = QrMatrix.encode(link)
  if (!matrix) {
    return text(link, { size: 11, line: 14, maxLines: 6, color }, codeSide).draw(
      margin + cardInset,
      middle - codeSide / 2,
    )
  }
  // Each module of the QR code has a whole number of pixels.
  const module = Math.floor((codeSide * scale) / matrix.size)
  const from = (centre: number) => Math.round(centre * scale - (module * matrix.size) / 2)
  pen.setTransform(module, 0, 0, module, from(margin + cardInset + codeSide / 2), from(middle))
  pen.fillStyle = 'black'
  pen.fill(new Path2D(darkModulesPath(matrix)))
}

type Pen = CanvasRenderingContext2D

function roundBox(left: number, top: number, width: number, height: number, radius: number) {
  const path = new Path2D()
  path.roundRect(left, top, width, height, radius)
  return path
}

/** Converts the SVG to a data URL with inline colours, because style sheets don't apply within an `<img>`. */
function selfContainedUrl(drawing: SVGElement): string {
  const copy = drawing.cloneNode(true) as SVGElement
  const originals = drawing.querySelectorAll('[class]')
  for (const [index, part] of copy.querySelectorAll('[class]').entries()) {
    const look = getComputedStyle(originals[index]!)
    for (const name of paints) part.setAttribute(name, look.getPropertyValue(name))
  }
  // The mascot's arms exceed its original view box.
  copy.setAttribute('viewBox', '-20 -20 240 240')
  for (const side of ['width', 'height']) copy.setAttribute(side, '600')
  // The ids of each rendered mascot differ. Equal ids give equal URLs, for which the browser caches the picture.
  const text = [...copy.querySelectorAll('[id]')].reduce(
    (text, { id }, index) => text.replaceAll(id, `part-${index}`),
    new XMLSerializer().serializeToString(copy),
  )
  return `data:image/svg+xml,${encodeURIComponent(text)}`
}

const paints = ['fill', 'opacity', 'stroke', 'stroke-width', 'stroke-linecap', 'stroke-linejoin']

async function loadPicture(src: string): Promise<HTMLImageElement> {
  const picture = Object.assign(new Image(), { src })
  await picture.decode()
  return picture
}
