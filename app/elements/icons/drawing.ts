/**
 * Draws an external SVG into a square bitmap. The browser's renderer gets only its plain shapes and their paint, since
 * a kilobyte of dashes, filters or nested copies can freeze the page for minutes. Throws if the SVG is still too
 * complex, or contains pictures or text.
 */
export async function drawSvg(text: string, side: number): Promise<Blob> {
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(plainSvg(text))}`
  await image.decode()
  const canvas = new OffscreenCanvas(side, side)
  canvas.getContext('2d')!.drawImage(image, 0, 0, side, side)
  return await canvas.convertToBlob()
}

function plainSvg(text: string): string {
  if (text.length > maxSvgLength) throw tooCostly()
  // Styles are renamed so that the browser doesn't apply them, which the page's content security policy would report.
  const source = text.replace(/(?<=[\s</])style(?=[\s=>])/g, 'read-style')
  const svg = new DOMParser().parseFromString(source, 'image/svg+xml').documentElement
  if (!(svg instanceof SVGSVGElement) || svg.querySelector('parsererror, image, text')) {
    throw new Error('The SVG is damaged, or more than shapes')
  }
  const { width, height } = svg
  const viewBox = svg.getAttribute('viewBox') ?? `0 0 ${pixels(width, 300)} ${pixels(height, 150)}`
  const styles = readStyles(svg)
  // Filters that only change colours are cheap; all others are removed.
  for (const costly of svg.querySelectorAll('filter > :not(feColorMatrix)'))
    costly.parentElement!.remove()
  for (const element of [svg, ...svg.querySelectorAll('*')]) {
    if (!(element instanceof SVGElement && elements.has(element.localName))) element.remove()
    else keepPlainAttributes(element, styles)
  }
  if (!(expandedLength(svg) < maxSvgLength)) throw tooCostly()
  svg.setAttribute('viewBox', viewBox)
  // Some browsers can't draw an SVG without width and height on a canvas.
  for (const name of ['width', 'height']) svg.setAttribute(name, '100')
  return new XMLSerializer().serializeToString(svg)
}

const maxSvgLength = 300_000
const tooCostly = () => new Error('The SVG is too costly to draw')

const words = (text: string) => new Set(text.trim().split(/\s+/))

const elements = words(`
  svg g switch defs symbol use path rect circle ellipse line polyline polygon
  linearGradient radialGradient stop clipPath mask filter feColorMatrix`)

/** Attributes that can also be set by a style sheet. */
const paint = words(`
  color fill fill-opacity fill-rule stroke stroke-width stroke-opacity stroke-linecap stroke-linejoin
  stroke-miterlimit stop-color stop-opacity opacity clip-path clip-rule mask mask-type filter display visibility`)

const geometry = words(`
  id href d points x y width height x1 y1 x2 y2 cx cy r rx ry fx fy fr viewBox transform offset
  gradientTransform gradientUnits spreadMethod clipPathUnits maskUnits maskContentUnits
  in type values color-interpolation-filters`)

type Paint = Record<string, string>

/** The paint that the drawing's style sheets give to each simple selector, such as ".st0". */
function readStyles(svg: SVGSVGElement): ReadonlyMap<string, Paint> {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(
    Array.from(svg.querySelectorAll('read-style'), (one) => one.textContent).join('\n'),
  )
  const styles = new Map<string, Paint>()
  for (const rule of sheet.cssRules) {
    if (!(rule instanceof CSSStyleRule)) continue
    for (const selector of rule.selectorText.split(', ')) {
      styles.set(selector, Object.assign(styles.get(selector) ?? {}, paintOf(rule.style)))
    }
  }
  return styles
}

function paintOf(style: CSSStyleDeclaration): Paint {
  const values = [...paint].map((name) => [name, style.getPropertyValue(name)])
  return Object.fromEntries(values.filter(([, value]) => value))
}

function keepPlainAttributes(element: SVGElement, styles: ReadonlyMap<string, Paint>): void {
  const selectors = [
    element.localName,
    ...Array.from(element.classList, (name) => `.${name}`),
    `#${element.id}`,
  ]
  const own = new Option().style
  own.cssText = element.getAttribute('read-style') ?? ''
  const styled = Object.assign({}, ...selectors.map((one) => styles.get(one)), paintOf(own))
  for (const [name, value] of Object.entries<string>(styled)) element.setAttribute(name, value)

  for (const { name, localName, value } of Array.from(element.attributes)) {
    if (value.length > maxAttributeLength) throw tooCostly()
    const isPlain = references.has(localName)
      ? reference.test(value)
      : (paint.has(localName) || geometry.has(localName)) && !externalUrl.test(value)
    if (!isPlain) element.removeAttribute(name)
  }
}

const references = words('href clip-path mask filter')
/** A reference to an element of the same SVG, with an id that every browser parses alike. */
const reference = /^(?:url\(["']?)?#([^\s"'()%\\]+)["']?\)?$/
const externalUrl = /url\((?!["']?#)|\\/i

/** Filling a path takes time that grows with the square of its length. */
const maxAttributeLength = 100_000

/** The SVG's length with all references written out; infinite if an element contains itself. */
function expandedLength(svg: SVGSVGElement): number {
  const lengths = new Map<Element, number>()
  const measure = (element: Element): number => {
    const known = lengths.get(element)
    if (known !== undefined) return known
    lengths.set(element, Infinity)
    let length = 50
    for (const { localName, value } of element.attributes) {
      length += value.length
      const [, id] = (references.has(localName) && reference.exec(value)) || []
      const used = id && svg.ownerDocument.getElementById(id)
      if (used) length += measure(used)
    }
    for (const child of element.children) length += measure(child)
    lengths.set(element, length)
    return length
  }
  return measure(svg)
}

/** The length in pixels; `fallback` for a percentage, which refers to a viewport that an icon doesn't have. */
function pixels({ baseVal }: SVGAnimatedLength, fallback: number): number {
  return baseVal.unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE ? fallback : baseVal.value
}
