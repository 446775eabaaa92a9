/*
 * Renders a rail of destinations that opens to show their labels, in one of two ways. With
 * `onToggle` the parent decides through `expanded`; without it the button flips the local
 * `isOverPage`, and Escape, a press beside the pane, a choice or the loss of focus to another
 * element resets it through `close`. Either way `isOpen` is what the markup and the tooltips go
 * by.
 */
import { type FocusEvent, type KeyboardEvent, useState } from 'react'
import { IconButton } from '../../controls/icon-button.tsx'
import { Tooltip } from '../../controls/tooltip.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { useUiLocalizations } from '../ui-localizations.ts'
import type { NavigationDestination } from './navigation-bar.tsx'
import '../../controls/press/press.css'
import '../insets.css'
import './navigation-sidebar.css'

interface NavigationSidebarProps {
  destinations: readonly NavigationDestination[]
  selectedIndex: number
  onDestinationSelected: (index: number) => void
  expanded: boolean
  /** Without it, the button opens the sidebar over the page until a destination is chosen or the focus leaves. */
  onToggle?: () => void
}

/** The sidebar of a wide window: a rail of icons, or with labels when it is open. */
export function NavigationSidebar(props: NavigationSidebarProps) {
  const { destinations, selectedIndex, onDestinationSelected, expanded, onToggle } = props
  const texts = useUiLocalizations()
  const [isOverPage, setIsOverPage] = useState(false)
  // Drops the local state if the parent takes over while the sidebar lies over the page. Setting
  // it during the render makes React render again at once, and the condition is then false, so it
  // doesn't loop.
  if (isOverPage && onToggle) setIsOverPage(false)
  // `close` can't shut a sidebar that the parent holds open with `expanded`.
  const isOpen = expanded || isOverPage
  const close = () => setIsOverPage(false)

  return (
    <nav
      className="navigation-sidebar"
      data-open={isOpen}
      data-over-page={!onToggle}
      onKeyDown={(event: KeyboardEvent) => {
        // In any other state the key is left alone, for whatever else listens to it.
        if (event.key !== 'Escape' || !isOverPage) return
        // Else the key would also close the sheet below.
        event.preventDefault()
        close()
      }}
      onBlur={({ currentTarget, relatedTarget }: FocusEvent) => {
        // React's blur bubbles, so steps between the buttons inside arrive here too and are told
        // apart by `contains`. Without a `relatedTarget`, as when the window loses the focus, the
        // sidebar stays open.
        if (relatedTarget && !currentTarget.contains(relatedTarget)) close()
      }}
    >
      {isOverPage && (
        <button
          type="button"
          className="outside"
          tabIndex={-1}
          aria-hidden
          onMouseDown={(event) => event.preventDefault()}
          onClick={close}
        />
      )}
      <div className="surface pane">
        <IconButton
          className="ink"
          tooltip={isOpen ? texts.showLess : texts.showMore}
          aria-expanded={isOpen}
          onClick={onToggle ?? (() => setIsOverPage(!isOverPage))}
        >
          <GlyphIcon glyph={Glyphs.sidebar(isOpen ? 1 : 0)} />
        </IconButton>
        <div className="destinations">
          <div>
            <SelectionMark index={selectedIndex} count={destinations.length} />
            {destinations.map((destination, index) => (
              <Destination
                key={destination.label}
                destination={destination}
                isSelected={index === selectedIndex}
                isOpen={isOpen}
                onClick={() => {
                  // A press on the selected destination is reported as well, and also closes the
                  // sidebar.
                  onDestinationSelected(index)
                  close()
                }}
              />
            ))}
          </div>
        </div>
      </div>
    </nav>
  )
}

interface DestinationProps {
  destination: NavigationDestination
  isSelected: boolean
  isOpen: boolean
  onClick: () => void
}

function Destination({ destination, isSelected, isOpen, onClick }: DestinationProps) {
  const { icon, label } = destination
  // Matters only while the sidebar is open, since a closed one shows the tooltip for every
  // destination.
  const [isCut, setIsCut] = useState(false)
  return (
    <Tooltip message={isCut || !isOpen ? label : undefined}>
      <button
        type="button"
        className="pressable ink"
        aria-current={isSelected ? 'page' : undefined}
        onClick={onClick}
        onPointerEnter={({ currentTarget }) => {
          const text = currentTarget.querySelector('.label')!
          // Measured as the pointer enters, because the room for the label changes when the
          // sidebar opens. A text of 130 pixels in a box of 120 is cut.
          setIsCut(text.scrollWidth > text.clientWidth)
        }}
      >
        {icon}
        <span className="label">{label}</span>
      </button>
    </Tooltip>
  )
}

/** The mark of the selected destination. Its end that is nearer to a new selection moves first, the other one follows. */
function SelectionMark({ index, count }: { index: number; count: number }) {
  // Remembers the last index to tell the direction: from 1 to 3 is down, from 3 to 1 is up.
  const [latest, setLatest] = useState({ index, isDown: true })
  // Set during the render rather than in an effect, so that the direction and the new place reach
  // the page together.
  if (latest.index !== index) setLatest({ index, isDown: index > latest.index })
  if (index >= count) return null
  // Counts the destinations on either side of the mark: index 1 of 4 has 1 above and 2 below.
  const style = { '--above': index, '--below': count - 1 - index }
  return <span className="selection-mark" data-down={latest.isDown} style={style} />
}
