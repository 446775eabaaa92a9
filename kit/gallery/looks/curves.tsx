/*
 * Draws each easing curve as a graph on a button with a dot that runs along the same curve when
 * clicked. The graph is plain markup, computed during rendering, whereas the dot is moved by an
 * animated number that writes to the element's style, without a React render for each step.
 */
import { useEffect, useRef, useState } from 'react'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { type Curve, curves, springCurve } from '../../motion/curve.ts'
import { CurveSimulation } from '../../motion/curve-simulation.ts'
import { followWithStyles } from '../../motion/follow-with-styles.ts'
import { dropletSpring, springOf } from '../../motion/spring.ts'
import './curves.css'
import '../tiles.css'

const all: Record<string, Curve> = {
  ...curves,
  'spring of an alert': springCurve(springOf(275), 0.404),
  'droplet spring': springCurve(dropletSpring, 0.6),
}

/** Each curve as a line over time. Pressing it sends its dot to the other side. */
export function Curves() {
  return (
    <div className="tiles">
      {Object.entries(all).map(([name, curve]) => (
        <CurveTile key={name} name={name} curve={curve} />
      ))}
    </div>
  )
}

function CurveTile({ name, curve }: { name: string; curve: Curve }) {
  const dot = useRef<HTMLSpanElement>(null)
  const [place] = useState(() => new AnimatedNumber())
  useEffect(
    () => followWithStyles(dot.current!, place, (x) => ({ translate: `${x * 80}px` })),
    [place],
  )
  // Samples the curve at 101 points, from 0 to 100. SVG's y axis points down, so values are
  // flipped: 0 lands at y 100 and 1 at y 0. A curve that overshoots to 1.1 gives y -10, which is
  // still visible because the view box starts at -15.
  const line = Array.from({ length: 101 }, (_, step) => `${step} ${100 - 100 * curve(step / 100)}`)
  // A click plays from the present value to the opposite of the last target, so a click halfway
  // turns the dot round from where it is.
  return (
    <button
      type="button"
      className="tile curve"
      onClick={() => place.play(new CurveSimulation(curve, 600, place.value, 1 - place.end))}
    >
      <svg viewBox="0 -15 100 130" aria-hidden="true">
        <path className="frame" d="M0 0H100V100H0Z" />
        <path d={`M${line.join('L')}`} />
      </svg>
      <span className="track">
        <span ref={dot} className="dot" />
      </span>
      {name}
    </button>
  )
}
