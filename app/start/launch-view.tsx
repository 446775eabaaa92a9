import { useEffect, useRef } from 'react'
import { AnimatedNumber } from '../../kit/motion/animated-number.ts'
import { prefersReducedMotion } from '../../kit/motion/reduced-motion.ts'
import { springOf } from '../../kit/motion/spring.ts'
import { MaterialShapes } from '../../kit/shapes/material-shapes.ts'
import { Morph } from '../../kit/shapes/morph.ts'
import { useProvider } from '../state/use-provider.ts'
import { launchStepLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { currentLaunchStepProvider } from './launch-step.ts'
import './launch-view.css'

/** What a person sees while the app is being launched. A quick launch is over before it appears. */
export function LaunchView() {
  const texts = useAppLocalizations()
  const step = useProvider(currentLaunchStepProvider)
  return (
    <main className="surface launch">
      <Blossom />
      <p role="status">{step ? launchStepLabel(step, texts) : texts.loading}</p>
    </main>
  )
}

/** Opens and closes again and again. */
function Blossom() {
  const path = useRef<SVGPathElement>(null)
  useEffect(() => {
    const morph = new Morph(MaterialShapes.circle, MaterialShapes.cookie9Sided)
    const openness = new AnimatedNumber(1)
    const unfollow = openness.follow((value) => {
      path.current?.setAttribute('d', morph.toPath(value))
    })
    const turn = () => openness.springTo(1 - openness.end, springOf(700, 0.2))
    const timer = prefersReducedMotion() ? undefined : setInterval(turn, 900)
    return () => {
      clearInterval(timer)
      unfollow()
    }
  }, [])
  return (
    <svg viewBox="0 0 1 1" aria-hidden="true">
      <path ref={path} />
    </svg>
  )
}
