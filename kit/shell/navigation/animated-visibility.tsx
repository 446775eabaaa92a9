import type { ReactNode } from 'react'
import { LiquidGlassFade } from '../../glass/fade.tsx'
import './animated-visibility.css'

interface AnimatedVisibilityProps {
  visible: boolean
  /** From which edge the bar comes, and where it takes its room from the page. */
  motion: 'sidebar' | 'bottomNavigation'
  children: ReactNode
}

/** Lets a bar of the window come and go. While it is away it takes no room and can't be reached. */
export function AnimatedVisibility({ visible, motion, children }: AnimatedVisibilityProps) {
  return (
    <LiquidGlassFade className="animated-visibility" data-motion={motion} inert={!visible}>
      {children}
    </LiquidGlassFade>
  )
}
