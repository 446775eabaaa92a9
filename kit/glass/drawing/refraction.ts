import { bendMap, type PaneShape } from './bend-map.ts'
import type { LiquidGlassStyle } from './style.ts'

/** Keeps an SVG filter bending a backdrop as a pane of some shape and style does. */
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

    const steps = [...neutralAround, ...haze(style), ...bend(style)]
    if (JSON.stringify(steps) === this.#steps) return
    this.#steps = JSON.stringify(steps)
    // The map stays where it is, or it would be loaded again.
    while (this.#map.nextSibling) this.#map.nextSibling.remove()
    this.#filter.append(...steps.map((step) => primitive(...step)))
  }

  dispose(): void {
    clearTimeout(this.#rest)
  }

  /** A shape in motion stretches the map that it has, for as long as that is near enough. */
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

/** Nothing bends beside the map, or before it has loaded. */
const neutralAround: Step[] = [
  ['feFlood', { 'flood-color': '#808000' }],
  ['feComposite', { in: 'outline', result: 'map' }],
]

function haze({ haze, hazeBlur }: LiquidGlassStyle): Step[] {
  if (haze <= 0) return []
  return [
    ['feGaussianBlur', { in: 'SourceGraphic', stdDeviation: hazeBlur }],
    [
      'feComposite',
      { in2: 'SourceGraphic', operator: 'arithmetic', k2: haze, k3: 1 - haze, result: 'hazy' },
    ],
  ]
}

function bend({ haze, refraction, fringe }: LiquidGlassStyle): Step[] {
  const bentBy = (factor: number): Step => [
    'feDisplacementMap',
    {
      in: haze > 0 ? 'hazy' : 'SourceGraphic',
      in2: 'map',
      // The map reaches half of this to either side.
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
