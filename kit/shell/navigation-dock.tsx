/*
 * Draws the destinations twice in one row, as buttons and as the copy seen through the lens, and
 * connects them to a `DockLens` that outlives renders. A press on the row goes to the lens, which
 * reports the item it ends on. The new `selectedIndex` then comes back as a prop and is handed to
 * the lens, so a selection made elsewhere moves it too.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef } from 'react'
import { makeElastic } from '../controls/elastic-press.ts'
import { ChromeScope } from './chrome-scope.tsx'
import { DockLens } from './dock-lens.ts'
import type { NavigationBarProps, NavigationDestination } from './navigation-bar.tsx'
import './insets.css'
import './navigation-dock.css'

/**
 * The same as the bar at the bottom of a phone, floating over the end of the page. A lens lies on the page that is shown,
 * and a finger can slide it to another.
 */
export function NavigationDock(props: NavigationBarProps) {
  const { destinations, selectedIndex, onDestinationSelected } = props
  const row = useRef<HTMLDivElement>(null)
  const lens = useRef<DockLens>(undefined)
  // The lens needs the row's element, so it is made here and not during rendering. After a slide
  // `moveTo` finds the lens already heading for the chosen item and leaves its motion alone.
  useLayoutEffect(() => {
    lens.current ??= new DockLens(row.current!, selectedIndex)
    lens.current.moveTo(selectedIndex)
  }, [selectedIndex])
  // A press listens on the window, so those listeners would outlast the dock if it went away under
  // a finger.
  useEffect(() => () => lens.current?.end(), [])

  // The lens divides the row by this number. With 4 items in 320 pixels, a press 200 from the
  // start is at 200 / 320 * 4 - 0.5 = 2, the third item.
  const count = destinations.length
  return (
    <ChromeScope>
      <nav className="navigation-dock" style={{ '--count': count } as CSSProperties}>
        <div className="pane" ref={elasticDock}>
          <div
            ref={row}
            className="row"
            onPointerDown={({ nativeEvent }) =>
              lens.current!.follow(nativeEvent, {
                count,
                selectedIndex,
                onSelect: onDestinationSelected,
              })
            }
          >
            {destinations.map((destination, index) => (
              <button
                key={destination.label}
                type="button"
                aria-current={index === selectedIndex ? 'page' : undefined}
                onClick={() => onDestinationSelected(index)}
              >
                <Item {...destination} />
              </button>
            ))}
            {/* The same items as they look through the lens. */}
            <div className="lens" aria-hidden="true">
              {destinations.map((destination) => (
                <div key={destination.label}>
                  <Item {...destination} />
                </div>
              ))}
            </div>
          </div>
        </div>
      </nav>
    </ChromeScope>
  )
}

/**
 * Shared by the buttons and the lens, because the two copies must match for the lens to look like
 * glass over the items.
 */
function Item({ icon, label }: NavigationDestination) {
  return (
    <>
      {icon}
      <span className="label">{label}</span>
    </>
  )
}

/**
 * A constant function, so that renders don't attach the elastic press anew.
 */
const elasticDock = (pane: HTMLElement | null) => makeElastic(pane!, { mostPull: 4 })
