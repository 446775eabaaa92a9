/*
 * Compares springs by sending one ball for each to the same place at the same time. A handler on
 * the common ground turns the pointer's position into a share of the free width and gives it to
 * every ball's number along with that ball's spring. The balls follow their numbers through
 * styles, without renders.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { clamp } from '../../motion/clamp.ts'
import { followWithStyles } from '../../motion/follow-with-styles.ts'
import { dropletSpring, type Spring, springOf } from '../../motion/spring.ts'
import './springs.css'

const springs: [name: string, Spring][] = [
  ['droplet', dropletSpring],
  ['300 ms', springOf(300)],
  ['400 ms, bounce 0.15', springOf(400, 0.15)],
  ['500 ms, bounce 0.32', springOf(500, 0.32)],
  ['jelly', { mass: 1, stiffness: 100, damping: 8 }],
]

const ballSize = 48

/** Balls that spring to wherever the ground is pressed or the pointer is dragged, each in its own manner. */
export function Springs() {
  // The numbers are created once and kept, so a render doesn't put the balls back at the start.
  const [balls] = useState(() =>
    springs.map(([name, spring]) => ({ name, spring, place: new AnimatedNumber() })),
  )
  const call = ({ currentTarget, clientX, buttons }: PointerEvent) => {
    // Moves also arrive while the pointer merely hovers; without a pressed button they are
    // ignored.
    if (buttons === 0) return
    const { left, width } = currentTarget.getBoundingClientRect()
    // Centres the ball on the pointer. On a ground 448 wide, a press at 224 gives (224 - 24) / 400
    // = 0.5. A press at 10 gives -0.035, which is why the result is clamped.
    const place = clamp((clientX - left - ballSize / 2) / (width - ballSize))
    for (const ball of balls) ball.place.springTo(place, ball.spring)
  }
  return (
    <div className="springs" onPointerDown={call} onPointerMove={call}>
      {balls.map(({ name, place }) => (
        <p key={name}>
          {name}
          <Ball place={place} />
        </p>
      ))}
    </div>
  )
}

function Ball({ place }: { place: AnimatedNumber }) {
  const element = useRef<HTMLSpanElement>(null)
  // The inverse of the share above: at 0.5 in a container of 448 px the ball moves by 200 px. As
  // `cqw` is relative to the container, resizing it needs no new press.
  useEffect(
    () =>
      followWithStyles(element.current!, place, (share) => ({
        translate: `calc(${share} * (100cqw - ${ballSize}px))`,
      })),
    [place],
  )
  return <span ref={element} className="ball" style={{ width: ballSize }} />
}
