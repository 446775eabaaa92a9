/*
 * Draws each shape in a tile and lets all of them morph together. One animated number is shared by
 * the tiles; a timer springs it between 1, the shape, and 0, the circle. Each tile follows that
 * number and writes the outline straight into its path, so the motion causes no React renders. The
 * sliders only rebuild the star, whose new object makes its tile start a new morph.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import { springOf } from '../../motion/spring.ts'
import { MaterialShapes } from '../../shapes/material-shapes.ts'
import { Morph } from '../../shapes/morph.ts'
import { rotated } from '../../shapes/point.ts'
import { RoundedPolygon } from '../../shapes/rounded-polygon.ts'
import { Range } from '../range.tsx'
import './shapes.css'
import '../tiles.css'

/**
 * The circle is the starting point of each morph and is left out of the tiles, where it would only
 * turn into itself.
 */
const { circle, ...shapes } = MaterialShapes

/** The kit's shapes and a star to play with. Again and again they turn into a circle and back. */
export function Shapes() {
  const [points, setPoints] = useState(5)
  const [innerRadius, setInnerRadius] = useState(0.5)
  const [radius, setRadius] = useState(0.2)
  const [smoothing, setSmoothing] = useState(0)
  // Memoised because a tile builds its morph anew whenever it gets another object as its shape.
  // The star is normalised last, after the quarter turn, since the tiles draw in a view box of 1
  // by 1.
  const star = useMemo(
    () =>
      RoundedPolygon.star(points, 1, innerRadius, { radius, smoothing })
        .transformed(rotated(-Math.PI / 2))
        .normalized(),
    [points, innerRadius, radius, smoothing],
  )

  const [progress] = useState(() => new AnimatedNumber(1))
  useEffect(() => {
    // With reduced motion no timer is started, so the number stays at 1 and the shapes are shown
    // as they are. This is asked once, when the section mounts.
    if (prefersReducedMotion()) return
    // Flips the target, not the present value: from `end` 1 it goes to 0 and back to 1, even if
    // the spring hasn't quite settled.
    const turn = () => progress.springTo(1 - progress.end, springOf(700, 0.2))
    const timer = setInterval(turn, 2400)
    return () => clearInterval(timer)
  }, [progress])

  return (
    <>
      <div className="controls">
        <Range label="Points" min={3} max={12} value={points} onChange={setPoints} />
        <Range
          label="Inner radius"
          min={0.2}
          max={1}
          step={0.01}
          value={innerRadius}
          onChange={setInnerRadius}
        />
        <Range label="Corner radius" max={1} step={0.01} value={radius} onChange={setRadius} />
        <Range label="Smoothing" max={1} step={0.01} value={smoothing} onChange={setSmoothing} />
      </div>
      <div className="tiles shapes">
        <ShapeTile name="your star" shape={star} progress={progress} />
        {Object.entries(shapes).map(([name, shape]) => (
          <ShapeTile key={name} name={name} shape={shape} progress={progress} />
        ))}
      </div>
    </>
  )
}

interface ShapeTileProps {
  name: string
  shape: RoundedPolygon
  progress: AnimatedNumber
}

function ShapeTile({ name, shape, progress }: ShapeTileProps) {
  const path = useRef<SVGPathElement>(null)
  // The path has no `d` in the markup; it is set here through the ref. What `follow` returns is
  // the effect's cleanup, run before a new shape is followed and on unmounting.
  useEffect(() => {
    const morph = new Morph(circle, shape)
    return progress.follow((value) => path.current!.setAttribute('d', morph.toPath(value)))
  }, [shape, progress])
  return (
    <p className="tile">
      <svg viewBox="0 0 1 1" aria-hidden="true">
        <path ref={path} />
      </svg>
      {name}
    </p>
  )
}
