import { bendMap, type PaneShape } from './bend-map.ts'
import type { LiquidGlassStyle } from './style.ts'

/** Keeps the SVG filter that refracts a pane's backdrop up to date with the pane's shape and style. */
export class Refraction {
  readonly #filter: SVGFilterElement
  readonly #map = primitive('feImage', { preserveAspectRatio: 'none', result: 'outline' })
  #mapped: PaneShape | undefined
  #steps = ''
  #rest: ReturnType<typeof setTimeout> | undefined

  constructor(filter: SVGFilterElement) {
    this.#filter = filter
    filter.replaceChildren(this.#map)
  }

  /** `margin` is how much larger than the pane the filtered box is on each side. */
  update(shape: PaneShape, style: LiquidGlassStyle, margin: number): void {
    const { width, height } = shape
    setAttributes(this.#filter, { width: width + 2 * margin, height: height + 2 * margin })
    setAttributes(this.#map, { x: margin, y: margin, width, height })
    this.#fitMap(shape)

    const steps = [...neutralAround, ...blurs(style), ...bend(style), ...smoothing(style)]
    if (JSON.stringify(steps) === this.#steps) return
    this.#steps = JSON.stringify(steps)
    // The map stays in the document, or its picture would be loaded again.
    while (this.#map.nextSibling) this.#map.nextSibling.remove()
    this.#filter.append(...steps.map((step) => primitive(...step)))
  }

  dispose(): void {
    clearTimeout(this.#rest)
  }

  /** While a pane changes its size, its last map is stretched for as long as the sizes are similar. */
  #fitMap(shape: PaneShape): void {
    clearTimeout(this.#rest)
    if (JSON.stringify(shape) === JSON.stringify(this.#mapped)) return
    const remap = () => {
      this.#mapped = shape
      setAttributes(this.#map, { href: bendMap(shape) })
    }
    const isNear = (side: 'width' | 'height') =>
      Math.abs(Math.log(shape[side] / (this.#mapped?.[side] ?? 0))) < 0.4
    if (isNear('width') && isNear('height')) this.#rest = setTimeout(remap, 100)
    else remap()
  }
}

type Attributes = Record<string, string | number>
type Step = readonly [name: string, attributes: Attributes]

/** Neutral colour, so that nothing is displaced beside the map or before it has loaded. */
const neutralAround: Step[] = [
  ['feFlood', { 'flood-color': '#808000' }],
  ['feComposite', { in: 'outline', result: 'map' }],
]

function blurs({ blur, haze, hazeBlur }: LiquidGlassStyle): Step[] {
  const blurred = (stdDeviation: number, result: string): Step => [
    'feGaussianBlur',
    { in: 'SourceGraphic', stdDeviation, result },
  ]
  if (haze <= 0) return blur > 0 ? [blurred(blur, 'blurred'), dense] : [blurred(0, 'blurred')]
  const mix: Step = ['feComposite', { in2: 'soft', operator: 'arithmetic', k2: haze, k3: 1 - haze }]
  // Sharp letters behind a haze would compete with those on it.
  return [blurred(Math.max(blur, 2), 'soft'), blurred(hazeBlur, 'haze'), mix, dense]
}

/** A blur thins out towards the edges, where the sharp backdrop would show through. */
const dense: Step = [
  'feColorMatrix',
  { values: '1 0 0 0 0 0 1 0 0 0 0 0 1 0 0 0 0 0 8 0', result: 'blurred' },
]

/** Displacement takes the nearest pixel, which leaves jagged edges in a sharp backdrop. */
function smoothing({ blur, haze, refraction }: LiquidGlassStyle): Step[] {
  return blur === 0 && haze === 0 && refraction > 0
    ? [['feGaussianBlur', { stdDeviation: 0.5 }]]
    : []
}

function bend({ refraction, fringe }: LiquidGlassStyle): Step[] {
  const bentBy = (factor: number): Step => [
    'feDisplacementMap',
    {
      in: 'blurred',
      in2: 'map',
      // The filter moves a pixel by at most half of this to either side.
      scale: 2 * 0.55 * refraction * factor,
      xChannelSelector: 'R',
      yChannelSelector: 'G',
    },
  ]
  if (fringe <= 0) return [bentBy(1)]
  const only = (red: number, green: number, blue: number, result: string): Step => [
    'feColorMatrix',
    { values: `${red} 0 0 0 0 0 ${green} 0 0 0 0 0 ${blue} 0 0 0 0 0 1 0`, result },
  ]
  return [
    bentBy(1 + fringe),
    only(1, 0.5, 0, 'warm'),
    bentBy(1 - fringe),
    only(0, 0.5, 1, 'cool'),
    ['feComposite', { in: 'warm', in2: 'cool', operator: 'arithmetic', k2: 1, k3: 1 }],
  ]
}

function primitive(name: string, attributes: Attributes): Element {
  const element = document.createElementNS('http://www.w3.org/2000/svg', name)
  setAttributes(element, attributes)
  return element
}

function setAttributes(element: Element, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (element.getAttribute(name) !== `${value}`) element.setAttribute(name, `${value}`)
  }
}
