import brandLogo from '../../elements/icons/brand-logo.svg'
import { darkModulesPath, QrMatrix } from '../../elements/qr/matrix.ts'
import { breakLines } from './lines.ts'
import type { PosterWords } from './words.ts'

// Measures are those of a poster of 300 × 500, each of which has three pixels.
const [width, height, scale] = [300, 500, 3]
const [margin, cardInset, codeSide] = [20, 12, 84]

/** The poster as a PNG. The mascot stands in the page, and so also tells the theme's colours and fonts. */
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
    loadPicture(standingAlone(mascot)),
    // A canvas does not wait for a font. One that doesn't come has its fallback.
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
  pen.drawImage(pebbo, width + 6 - 170, 145, 170, 170)
  pen.drawImage(logo, margin, 22, 28, 28)

  const room = width - 2 * margin
  text(words.brand, { size: 14, line: 28, weight: 600, color: ink }, room).draw(margin + 36, 22)
  const headline = text(
    words.headline,
    { size: 22, smallest: 17, line: 28, weight: 700, color: ink },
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

/** Black on white in any theme, or it would not scan. */
function drawCard(pen: Pen, text: Typesetter, words: PosterWords, link: string): void {
  const left = margin + cardInset + codeSide + cardInset
  const room = width - margin - cardInset - left
  const color = 'rgb(0 0 0 / 0.6)'
  const column = [
    text(words.scan, { size: 12, smallest: 11, line: 16, color }, room),
    text(
      words.code,
      { size: 17, line: 26, weight: 600, spacing: 2, most: 1, color: 'rgb(0 0 0 / 0.87)' },
      room,
    ),
    text(words.shortLink, { size: 11, smallest: 10, line: 14, most: 2, color }, room),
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
    return text(link, { size: 11, line: 14, most: 6, color }, codeSide).draw(
      margin + cardInset,
      middle - codeSide / 2,
    )
  }
  // Each module has whole pixels.
  const module = Math.floor((codeSide * scale) / matrix.size)
  const from = (centre: number) => Math.round(centre * scale - (module * matrix.size) / 2)
  pen.setTransform(module, 0, 0, module, from(margin + cardInset + codeSide / 2), from(middle))
  pen.fillStyle = 'black'
  pen.fill(new Path2D(darkModulesPath(matrix)))
}

type Pen = CanvasRenderingContext2D
type Typesetter = ReturnType<typeof typesetter>

interface TextLook {
  readonly size: number
  /** It shrinks as far as this, where that spares it a break. */
  readonly smallest?: number
  readonly line: number
  readonly color: string
  readonly weight?: number
  readonly spacing?: number
  /** Of its lines. */
  readonly most?: number
}

/** Gives the way to fit a text into a width: its height is known before it is drawn. */
const typesetter = (pen: Pen, family: string) => (text: string, look: TextLook, room: number) => {
  const { smallest = look.size, line, color, weight = 400, spacing = 0, most } = look
  const take = (size: number) => {
    pen.font = `${weight} ${size}px ${family}`
    pen.letterSpacing = `${spacing}px`
  }
  const fits = (line: string) => pen.measureText(line).width <= room
  take(look.size)
  const widest = Math.max(...text.split('\n').map((line) => pen.measureText(line).width))
  const unbroken = Math.min(look.size, Math.floor((2 * look.size * room) / widest) / 2)
  const size = unbroken >= smallest ? unbroken : look.size
  take(size)
  const lines = breakLines(text, fits, most)
  const draw = (left: number, top: number) => {
    take(size)
    pen.fillStyle = color
    pen.textBaseline = 'middle'
    for (const [index, words] of lines.entries())
      pen.fillText(words, left, top + (index + 0.5) * line)
  }
  return { height: lines.length * line, draw }
}

function roundBox(left: number, top: number, width: number, height: number, radius: number) {
  const path = new Path2D()
  path.roundRect(left, top, width, height, radius)
  return path
}

/** The address of a copy that carries its colours itself: no style sheet reaches into a picture. */
function standingAlone(drawing: SVGElement): string {
  const copy = drawing.cloneNode(true) as SVGElement
  const originals = drawing.querySelectorAll('[class]')
  for (const [index, part] of copy.querySelectorAll('[class]').entries()) {
    const look = getComputedStyle(originals[index]!)
    for (const name of paints) part.setAttribute(name, look.getPropertyValue(name))
  }
  for (const side of ['width', 'height']) copy.setAttribute(side, '600')
  return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`
}

const paints = ['fill', 'opacity', 'stroke', 'stroke-width', 'stroke-linecap', 'stroke-linejoin']

async function loadPicture(src: string): Promise<HTMLImageElement> {
  const picture = Object.assign(new Image(), { src })
  await picture.decode()
  return picture
}
