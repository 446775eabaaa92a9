import { type CSSProperties, type PointerEvent, useEffect, useRef, useState } from 'react'
import { makeElastic } from '../controls/elastic-press.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { springOf } from '../motion/spring.ts'
import { ChromeScope } from './chrome-scope.tsx'
import type { NavigationBarProps } from './navigation-bar.tsx'
import './navigation-dock.css'

/**
 * The same as the bar at the bottom of a phone, floating over the end of the page. A lens lies on the page that is shown,
 * and a finger can slide it to another.
 */
export function NavigationDock(props: NavigationBarProps) {
  const { destinations, selectedIndex, onDestinationSelected } = props
  const items = useRef<HTMLDivElement>(null)
  const { lens, position } = useLens(selectedIndex)

  /** Which destination lies under the pointer, and between which two it is. */
  const placeOf = ({ clientX }: PointerEvent) => {
    const { left, right, width } = items.current!.getBoundingClientRect()
    const isFromRight = items.current!.matches(':dir(rtl)')
    const passed = (isFromRight ? right - clientX : clientX - left) / width
    const place = passed * destinations.length - 0.5
    return Math.max(0, Math.min(place, destinations.length - 1))
  }
  const slide = (down: PointerEvent) => {
    if (!down.isPrimary || down.button !== 0) return
    const pressed = Math.round(placeOf(down))
    const sliding = new AbortController()
    const { signal } = sliding
    position.springTo(pressed, travelSpring)
    const follow = (event: unknown) => {
      const move = event as PointerEvent
      if (Math.abs(move.clientX - down.clientX) > 8) position.springTo(placeOf(move), followSpring)
    }
    const release = (event: unknown) => {
      sliding.abort()
      const { type } = event as PointerEvent
      const chosen =
        type === 'pointerup' ? Math.round(placeOf(event as PointerEvent)) : selectedIndex
      position.springTo(chosen, travelSpring)
      // A press that ends where it began is a click, which the button hears itself.
      if (chosen !== pressed && chosen !== selectedIndex) onDestinationSelected(chosen)
    }
    addEventListener('pointermove', follow, { signal })
    addEventListener('pointerup', release, { signal })
    addEventListener('pointercancel', release, { signal })
  }

  return (
    <ChromeScope>
      <nav className="navigation-dock" style={{ '--count': destinations.length } as CSSProperties}>
        <div className="pane" ref={elasticDock}>
          <div className="items" ref={items} onPointerDown={slide}>
            <span className="lens" ref={lens} />
            {destinations.map(({ icon, label }, index) => (
              <button
                key={label}
                type="button"
                aria-current={index === selectedIndex ? 'page' : undefined}
                onClick={() => onDestinationSelected(index)}
              >
                {icon}
                <span className="label">{label}</span>
              </button>
            ))}
          </div>
        </div>
      </nav>
    </ChromeScope>
  )
}

const travelSpring = springOf(400, 0.15)
const followSpring = { mass: 1, stiffness: 1024, damping: 57.6 }

const elasticDock = (pane: HTMLElement | null) => makeElastic(pane!, { mostPull: 6 })

/** Lies on the destination that is shown, and travels when that is another one. */
function useLens(selectedIndex: number) {
  const lens = useRef<HTMLSpanElement>(null)
  const [position] = useState(() => new AnimatedNumber(selectedIndex))
  useEffect(() => {
    if (position.end !== selectedIndex) position.springTo(selectedIndex, travelSpring)
  }, [position, selectedIndex])
  useEffect(
    () =>
      followWithStyles(lens.current!, position, (place) => ({
        transform: `translateX(calc(${place * 100}% * var(--reading)))`,
      })),
    [position],
  )
  return { lens, position }
}
