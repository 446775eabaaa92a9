import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { isFocusMovedByKey } from '../focus/focus-moved-by-key.ts'
import type { AnimatedNumber } from '../motion/animated-number.ts'
import { CardGlass } from './card-glass.tsx'
import type { MenuLevel } from './menu-state.ts'
import './menu-card.css'

interface PopupMenuCardProps {
  level: MenuLevel
  /** The submenu right over this card. */
  above: MenuLevel | undefined
  /** How many submenus lie over this card. */
  depth: number
  unfold: AnimatedNumber
  /** Called by a tap on the visible part of a card that others cover. */
  onTapBelow: () => void
  children: ReactNode
}

/** The surface of one level of a menu. The style sheet unfolds it, or lets it step back, by `--unfold`. */
export function PopupMenuCard(props: PopupMenuCardProps) {
  const { level, above, depth, unfold, onTapBelow, children } = props
  const card = useRef<HTMLDivElement>(null)
  const wasPressedBelow = useRef(false)
  const step = level.owner?.step
  const isSubmenu = step !== undefined
  useLayoutEffect(() => {
    // A submenu begins with the row that it unfolds from, which stays under the finger. By keyboard, show the checked row.
    if (!isSubmenu || isFocusMovedByKey()) revealChecked(card.current!)
  }, [isSubmenu])

  const top = Math.max(0, (step?.top ?? 0) - 8)
  const style = {
    '--top': `${top}px`,
    '--depth': depth,
    '--open-row-top': `${(above?.owner?.step.top ?? top) - top}px`,
    ...(step && {
      '--row-top': `${step.top - top}px`,
      '--row-height': `${step.height}px`,
      '--start-width': `${step.width}px`,
    }),
  }
  return (
    <div
      ref={card}
      className="menu-card"
      data-submenu={isSubmenu}
      data-covered={depth > 0}
      style={style}
      onPointerDown={() => (wasPressedBelow.current = depth > 0)}
      onClick={({ detail }) => detail > 0 && wasPressedBelow.current && onTapBelow()}
    >
      <div className="face">
        <CardGlass unfold={step && depth === 0 ? unfold : undefined} />
      </div>
      <div className="rows" inert={depth > 0}>
        {children}
      </div>
    </div>
  )
}

/** Scrolls the row that is checked to a little above the middle. */
function revealChecked(card: HTMLElement): void {
  const list = card.querySelector<HTMLElement>('[role=menu]')!
  const row = list.querySelector<HTMLElement>('[aria-checked=true]')
  if (row) list.scrollTop = row.offsetTop - ((list.clientHeight - row.offsetHeight) * 6) / 13
}
