/*
 * Covers the surface with a temporary canvas and redraws it on each frame: first a soft ring of
 * ink that widens while its centre moves to the middle, then white grains that twinkle where the
 * ring passes. Each frame depends only on the elapsed share of the duration and the grains' random
 * places and phases, and the canvas is removed at the end.
 */
import { cubicCurve } from '../../motion/curve.ts'
import { onEachFrame } from '../../motion/frame-loop.ts'
import { interpolate, Point } from '../../shapes/point.ts'

const duration = 617
const spreading = cubicCurve(0.4, 0, 0.2, 1)

/** Lets a glittering wave of ink run over a surface, from a pointer or from its middle. */
export function startSparkle(surface: HTMLElement, pointer?: PointerEvent): void {
  const { left, top, width, height } = surface.getBoundingClientRect()
  if (width === 0 || height === 0) return
  const canvas = coverWithCanvas(surface, width, height)
  const context = canvas.getContext('2d')!
  // From here on, everything is drawn in CSS pixels, whatever the density of the screen.
  context.scale(canvas.width / width, canvas.height / height)
  // Read from the inserted canvas, where a `var()` has been resolved to a colour that the gradient
  // accepts.
  const ink = getComputedStyle(canvas).color
  const middle = new Point(width / 2, height / 2)
  const start = pointer ? new Point(pointer.clientX - left, pointer.clientY - top) : middle
  // A surface of 140 by 40 gets 400 grains; from 35,000 square pixels on, the cap keeps a frame
  // affordable.
  const grains = Array.from({ length: Math.min((width * height) / 14, 2500) }, () => ({
    place: new Point(Math.random() * width, Math.random() * height),
    phase: Math.random() * 2 * Math.PI,
  }))

  const draw = (t: number) => {
    const spread = spreading(Math.min(t / 0.75, 1))
    const center = interpolate(start, middle, Math.min(2 * spread, 1))
    // Starts at 1, as the grains' distances are divided by it.
    const radius = 1 + spread * 1.6 * middle.getDistance()
    const wave = context.createRadialGradient(
      center.x,
      center.y,
      radius / 2,
      center.x,
      center.y,
      radius,
    )
    wave.addColorStop(0, ink)
    wave.addColorStop(1, `rgb(from ${ink} r g b / 0)`)
    context.clearRect(0, 0, width, height)
    context.globalAlpha = 0.1 * riseAndFall(t, 60)
    context.fillStyle = wave
    context.fillRect(0, 0, width, height)

    context.fillStyle = '#fff'
    for (const { place, phase } of grains) {
      // 1 at 0.65 of the radius, falling to 0 at 0.3 and at the full radius.
      const onCrest = 1 - Math.abs(place.minus(center).getDistance() / radius - 0.65) / 0.35
      const twinkle = Math.sin(phase + 14 * t)
      if (onCrest <= 0 || twinkle <= 0) continue
      context.globalAlpha = 0.6 * onCrest * twinkle * riseAndFall(t, 50)
      context.fillRect(place.x, place.y, 1, 1)
    }
  }

  let startTime: number | undefined
  const stop = onEachFrame((time) => {
    startTime ??= time
    if (time - startTime < duration) return draw((time - startTime) / duration)
    stop()
    canvas.remove()
  })
}

/** Rises from 0 to 1 in 13 parts of the time, stays for 27, and falls back to 0 in `fall` parts. */
function riseAndFall(t: number, fall: number): number {
  // With a `fall` of 60 there are 100 parts: full from t = 0.13 to 0.4, and half at 0.7.
  const part = t * (40 + fall)
  return Math.min(part / 13, 1, (40 + fall - part) / fall)
}

function coverWithCanvas(surface: HTMLElement, width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.className = 'sparkle'
  canvas.ariaHidden = 'true'
  canvas.width = Math.ceil(width * devicePixelRatio)
  canvas.height = Math.ceil(height * devicePixelRatio)
  canvas.style.color =
    getComputedStyle(surface).getPropertyValue('--press-color') || 'var(--on-surface)'
  return surface.appendChild(canvas)
}
