import { cssColor } from '../../color/adjust-color.ts'
import type { Edges } from '../../common/geometry.ts'
import type { GlassDrawing, LiquidGlassQuality } from '../scope.tsx'
import { Refraction } from './refraction.ts'
import { cheapened, clear, type LiquidGlassRim, type LiquidGlassStyle } from './style.ts'

export interface GlassSettings {
  readonly quality: LiquidGlassQuality
  readonly drawing: GlassDrawing
}

/** Positions are relative to the pane's top left corner. */
export interface PaneLook {
  readonly style: LiquidGlassStyle
  /** The corner radius; without one, the pane is a capsule. */
  readonly radius?: number
  /** An outline in place of the box's. With it, the pane has no rim and no shadow. */
  readonly goo?: LiquidGlassGoo | null
  readonly rim?: LiquidGlassRim | null
  readonly glow?: LiquidGlassGlow | null
  /** A value for `box-shadow`. */
  readonly shadow?: string
}

export interface LiquidGlassGoo {
  /** SVG path data, of the blobs melted by the links between each two. */
  readonly path: string
  readonly blobs: readonly Edges[]
  readonly links: readonly number[]
  /** The corner radius of the first blob, unless it is a pill like the others. */
  readonly radius?: number
}

/** A spot of light. */
export interface LiquidGlassGlow {
  readonly x: number
  readonly y: number
  readonly radius: number
  readonly intensity: number
}

/** Draws a look with the elements of a `PaneView`, at whatever size they have. */
export class LiquidGlassPane {
  readonly #box: HTMLElement
  readonly #quality: LiquidGlassQuality
  readonly #filter: SVGFilterElement | null
  readonly #refraction: Refraction | null
  readonly #sizes: ResizeObserver
  #look: PaneLook = { style: clear }
  #size = { width: 0, height: 0 }

  constructor(box: HTMLElement, quality: LiquidGlassQuality) {
    this.#box = box
    this.#quality = quality
    this.#filter = box.querySelector('filter')
    this.#refraction = this.#filter && new Refraction(this.#filter)
    this.#sizes = new ResizeObserver(([entry]) => {
      this.#size = entry!.contentRect
      this.#draw()
    })
    this.#sizes.observe(box)
  }

  /** Changes the look. Properties that are left out stay as they are. */
  paint(changes: Partial<PaneLook>): void {
    this.#look = { ...this.#look, ...changes }
    if (changes.glow !== undefined) this.#drawGlow(changes.glow)
    if (Object.keys(changes).some((name) => name !== 'glow')) this.#draw()
  }

  dispose(): void {
    this.#sizes.disconnect()
    this.#refraction?.dispose()
  }

  #draw(): void {
    const { width, height } = this.#size
    if (width <= 0 || height <= 0) return
    const { goo, rim, shadow, radius = Infinity } = this.#look
    const isBest = this.#quality === 'ultra' && this.#refraction
    const style = isBest ? this.#look.style : cheapened(this.#look.style)
    const margin = style.refraction < 0 && !goo ? Math.ceil(style.spread) : 0
    const corner = Math.min(radius, width / 2, height / 2)

    const whole = {
      blobs: [{ left: 0, top: 0, right: width, bottom: height }],
      links: [],
      radius: corner,
    }
    const { blobs, links, radius: firstCorner } = goo ?? whole
    const shape = { width, height, bezel: style.bezel, blobs, links, radius: firstCorner }
    this.#refraction?.update(shape, style, margin)

    // Smooth corners reach further, which a capsule has no room for.
    const isSmooth = 2.5 * corner <= Math.min(width, height)
    this.#box.dataset.outline = goo ? 'goo' : isSmooth ? 'smooth' : 'round'
    this.#box.querySelector('path')!.setAttribute('d', goo?.path ?? '')
    this.#set({
      corner: `${corner}px`,
      margin: `${margin}px`,
      clip: goo
        ? `path("${goo.path}")`
        : margin > 0
          ? `inset(${margin}px round ${corner}px)`
          : 'none',
      filter: backdropFilter(style, this.#filter?.id),
      tint: cssColor(style.tint),
      light: style.edgeLight,
      edge: `${style.edgeWidth}px`,
      shade: style.shade,
      shine: rim?.shine ?? 0,
      line: rim ? rimLine(rim, Math.min(corner / width, 0.4)) : 'none',
      shadow: shadow ?? '0 0 transparent',
    })
  }

  #drawGlow(glow: LiquidGlassGlow | null): void {
    if (!glow || glow.intensity <= 0) return this.#set({ glow: 'none' })
    const { x, y, radius, intensity } = glow
    const light = (share: number) => `rgb(255 255 255 / ${intensity * share})`
    const bell = [2, 1.55, 0.75, 0.2, 0].map(light).join()
    this.#set({ glow: `radial-gradient(${2 * radius}px at ${x}px ${y}px, ${bell})` })
  }

  #set(properties: Record<string, string | number>): void {
    for (const [name, value] of Object.entries(properties)) {
      this.#box.style.setProperty(`--glass-${name}`, `${value}`)
    }
  }
}

function backdropFilter(style: LiquidGlassStyle, refractionId: string | undefined): string {
  const { blur, saturation, brightness, toneShift } = style
  // Together these two move black up, or white down, by `shift`.
  const shift = toneShift / 2
  const contrast = shift > 0 ? (1 - shift) / (1 + shift) : 1
  return [
    refractionId ? `url("#${refractionId}")` : `blur(${blur}px)`,
    `saturate(${saturation}) brightness(${brightness})`,
    shift !== 0 && `contrast(${contrast}) brightness(${1 + shift})`,
  ]
    .filter(Boolean)
    .join(' ')
}

function rimLine({ lineEdge, lineCorner, lineMiddle }: LiquidGlassRim, corner: number): string {
  const half = [
    [lineEdge, 0],
    [lineCorner, corner / 4],
    [lineMiddle, corner],
  ] as const
  const stops = [...half, ...half.toReversed().map(([alpha, at]) => [alpha, 1 - at] as const)]
  return `linear-gradient(90deg, ${stops.map(([alpha, at]) => `rgb(0 0 0 / ${alpha}) ${100 * at}%`).join()})`
}
