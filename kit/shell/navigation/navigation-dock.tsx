/*
 * Renders the floating dock and joins React to the parts that move without it.
 * `followDockPointers` drives one `DockLens` and `paintDock` follows its numbers to style the row,
 * so a slide needs no render for each move. A choice passes through `choose` to the parent, and
 * the render after it hands the resulting selection back to the lens. The items are drawn twice,
 * outside and inside the lens, and painting clips the two copies to fit each other.
 */
import {
  type CSSProperties,
  type ReactNode,
  useEffectEvent,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react'
import { cssColor } from '../../color/adjust-color.ts'
import { Hct } from '../../color/hct.ts'
import { Tooltip } from '../../controls/tooltip.tsx'
import type { LiquidGlassPane } from '../../glass/drawing/pane.ts'
import { LiquidGlass } from '../../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../../glass/scope.tsx'
import type { Glyph } from '../../glyphs/glyph.ts'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { clamp } from '../../motion/clamp.ts'
import { useTheme } from '../../theme/theme.tsx'
import { BarItemPresence } from '../bars/bar-item-presence.tsx'
import { ChromeScope } from '../chrome-scope.tsx'
import { GlassLens } from './dock-glass.tsx'
import { DockLens } from './dock-lens.ts'
import { paintDock } from './dock-painting.ts'
import { followDockPointers } from './dock-pointers.ts'
import '../insets.css'
import './navigation-dock.css'

export interface NavigationDockDestination {
  readonly glyph: Glyph
  readonly label: string
  /** Shown in place of the glyph, and in its own colours. */
  readonly icon?: ReactNode
}

interface NavigationDockProps {
  destinations: readonly NavigationDockDestination[]
  selectedIndex: number
  onDestinationSelected: (index: number) => void
}

/**
 * A phone's navigation bar that floats over the end of the page. A lens lies on the destination that is shown,
 * and a finger can slide it to another.
 */
export function NavigationDock(props: NavigationDockProps) {
  return (
    <ChromeScope>
      <nav className="navigation-dock">
        <BarItemPresence kind="held">
          <FloatingNavigationBar key={props.destinations.length} {...props} />
        </BarItemPresence>
      </nav>
    </ChromeScope>
  )
}

function FloatingNavigationBar(props: NavigationDockProps) {
  const { destinations, selectedIndex, onDestinationSelected } = props
  // Made once for each mount, with a fixed number of items. `NavigationDock` uses that number as
  // the key, so a dock with more or fewer destinations starts with a new lens.
  const [lens] = useState(() => new DockLens(destinations.length, selectedIndex))
  // Empty until the row has been measured, and then no item has a tooltip.
  const [areCut, setAreCut] = useState<boolean[]>([])
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)
  const row = useRef<HTMLDivElement>(null)
  const glass = useRef<LiquidGlassPane>(null)
  // One string compares by content, so a new array with the same labels doesn't restart the
  // painting, while a changed label does and is measured again.
  const labels = destinations.map(({ label }) => label).join('\n')

  // The pointer effect outlives many renders, and an effect event lets it read the latest
  // `selectedIndex` and callback without starting again.
  const choose = useEffectEvent((index: number) => {
    if (index !== selectedIndex) onDestinationSelected(index)
    // Renders also if the selection hasn't changed, so that the lens returns to it.
    drawAgain()
  })
  // Has no dependencies on purpose of the refused choice: if 3 is chosen and the parent stays at
  // 2, the render from `drawAgain` still runs this and sends the lens back to 2.
  useLayoutEffect(() => lens.select(selectedIndex))
  // The function that `paintDock` returns is the cleanup. Every fit reports a new array, so the
  // old one is kept when the contents are equal, which saves a render.
  useLayoutEffect(
    () =>
      paintDock(row.current!, lens, (now) =>
        setAreCut((before) => (before.join() === now.join() ? before : now)),
      ),
    [lens, labels],
  )
  // The row has to stay a direct child of the pane, as the pane is found as its parent.
  useLayoutEffect(
    () =>
      followDockPointers(row.current!.parentElement!, lens, {
        onChosen: (index) => choose(index),
        onGlow: (glow) => glass.current?.paint({ glow }),
      }),
    [lens],
  )

  // Keeps the mark on an item for an index out of range: with four destinations, 7 marks the last
  // and -1 the first.
  const selected = clamp(selectedIndex, 0, destinations.length - 1)
  const items = destinations.map((destination, index) => (
    <Item key={index} {...destination} isSelected={index === selected} />
  ))
  return (
    <div className="pane" style={useLensColor()}>
      <LiquidGlass ref={glass} style="pill" />
      <div ref={row} className="row" hidden={destinations.length === 0}>
        <div className="lens flat-lens" />
        <div className="highlight" />
        <GlassLens part="lens" lift={lens.lift} />
        <div className="items">
          {destinations.map(({ label }, index) => (
            <Tooltip key={index} message={areCut[index] ? label : undefined}>
              <button
                type="button"
                aria-current={index === selected ? 'page' : undefined}
                // Only for the keyboard: `followDockPointers` has handled a pointer's press already.
                onClick={({ detail }) => detail === 0 && onDestinationSelected(index)}
              >
                <span className="outside">{items[index]}</span>
              </button>
            </Tooltip>
          ))}
        </div>
        {/* The same items as they look through the lens. */}
        <div className="items inside" aria-hidden="true">
          {items}
        </div>
        <GlassLens part="lensContent" lift={lens.lift} />
      </div>
    </div>
  )
}

function Item(props: NavigationDockDestination & { isSelected: boolean }) {
  const { glyph, label, icon, isSelected } = props
  return (
    <span className="item" data-own-icon={icon !== undefined} data-selected={isSelected}>
      <span className="picture" aria-hidden="true">
        {icon ?? <GlyphIcon glyph={glyph} fill={1} />}
      </span>
      <span className="label">{label}</span>
    </span>
  )
}

/** The colour of the resting lens on glass. */
function useLensColor(): CSSProperties | undefined {
  const { secondary, brightness } = useTheme().colorScheme
  if (!useLiquidGlass()) return undefined
  const { hue, chroma } = Hct.fromInt(secondary)
  // Keeps the hue and chroma of the secondary colour and changes only the tone, to almost black in
  // the dark and to a pale tint otherwise.
  const { argb } = Hct.from(hue, chroma, brightness === 'dark' ? 4 : 90)
  return { '--lens': cssColor(argb) }
}
