/*
 * Renders one button for each destination and reports the index of the one that is pressed. It
 * keeps no selection itself: the parent passes the new `selectedIndex` back, which moves
 * `aria-current`.
 */
import type { ReactNode } from 'react'
import { cssEasing } from '../../motion/css-easing.ts'
import { curves } from '../../motion/curve.ts'
import { ChromeScope } from '../chrome-scope.tsx'
import '../insets.css'
import './navigation-bar.css'

export interface NavigationDestination {
  readonly icon: ReactNode
  readonly label: string
}

export interface NavigationBarProps {
  destinations: readonly NavigationDestination[]
  /**
   * An index outside the list marks no button.
   */
  selectedIndex: number
  /**
   * Called also for the destination that is already selected.
   */
  onDestinationSelected: (index: number) => void
}

/** The bar at the bottom of a phone, with one destination for each of the app's main pages. */
export function NavigationBar(props: NavigationBarProps) {
  const { destinations, selectedIndex, onDestinationSelected } = props
  return (
    <ChromeScope>
      <nav className="navigation-bar" style={{ '--emphasized': emphasized }}>
        {destinations.map(({ icon, label }, index) => (
          <button
            key={label}
            type="button"
            aria-current={index === selectedIndex ? 'page' : undefined}
            onClick={() => onDestinationSelected(index)}
          >
            <span className="icon">{icon}</span>
            <span className="label">{label}</span>
          </button>
        ))}
      </nav>
    </ChromeScope>
  )
}

/**
 * Worked out once, when the module loads, which is before the component first renders.
 */
const emphasized = cssEasing(curves.emphasized)
