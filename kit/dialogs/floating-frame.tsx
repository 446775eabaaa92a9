import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { LiquidGlassFade } from '../glass/fade.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { springOf } from '../motion/spring.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import { useRoute } from '../routes/route-context.ts'
import { Scrim } from '../routes/scrim.tsx'
import { presenceTolerance, useComingAndGoing } from '../routes/use-coming-and-going.ts'
import './floating-frame.css'

interface FloatingFrameProps {
  role: 'alertdialog' | 'dialog'
  /** Whether the dialog can be closed without an answer. */
  dismissible?: boolean
  children: ReactNode
}

/** Centres a dialog in the window. It shrinks to its size while it fades in, and only fades out. */
export function FloatingFrame({ role, dismissible, children }: FloatingFrameProps) {
  const { route, isLeaving, panel } = useRoute()
  const { presence, titleId, textId } = route
  const frame = useRef<HTMLDivElement>(null)
  // With CSS opacity, glass sees only what is inside the frame. That is enough on a form, which has a background.
  const fades = useLiquidGlass() && role === 'alertdialog' ? '--fade' : 'opacity'
  useComingAndGoing(
    (end) =>
      new SpringSimulation(spring, presence.value, end, presence.velocity, presenceTolerance),
  )
  useLayoutEffect(() => {
    const scaleAt = (value: number) => 1.2 - 0.2 * value
    const lastScale = scaleAt(presence.value)
    return followWithStyles(frame.current!, presence, (value) => ({
      [fades]: `${value}`,
      scale: `${isLeaving ? lastScale : scaleAt(value)}`,
    }))
  }, [presence, isLeaving, fades])
  return (
    <>
      <Scrim dismissible={dismissible} />
      <LiquidGlassFade ref={frame} className="floating-frame">
        <div
          ref={panel}
          role={role}
          tabIndex={-1}
          aria-labelledby={titleId}
          aria-describedby={textId}
        >
          {children}
        </div>
      </LiquidGlassFade>
    </>
  )
}

const spring = springOf(275)
