/*
 * Shows two sidebars and a dock that share one selected page. A choice in any of them sets the
 * same index, so all three and the page names beside the sidebars follow together.
 */
import { useState } from 'react'
import { AnimatedGlyph } from '../../glyphs/animated-glyph.tsx'
import type { Glyph } from '../../glyphs/glyph.ts'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { NavigationDock } from '../../shell/navigation/navigation-dock.tsx'
import { NavigationSidebar } from '../../shell/navigation/navigation-sidebar.tsx'
import './sidebars.css'

/**
 * The selected page is an index into this table, which therefore sets the order in all three
 * navigations.
 */
const pages: [label: string, Glyph][] = [
  ['Connect', Glyphs.copy],
  ['Locations', Glyphs.search],
  ['A label that is too long for it', Glyphs.clipboard],
  ['Me', Glyphs.clear],
]

/** The sidebar beside the page and over it, and the dock that a phone has in its place. */
export function Sidebars() {
  const [page, setPage] = useState(0)
  const [expanded, setExpanded] = useState(true)
  // Spread into each navigation first, so that props written after it win. The dock depends on
  // this order: it replaces the destinations with its own, which carry the bare glyph and an emoji
  // as the icon of "Me" alone.
  const shared = {
    destinations: pages.map(([label, glyph], index) => ({
      icon: <AnimatedGlyph glyph={glyph} selected={index === page} />,
      label,
    })),
    selectedIndex: page,
    onDestinationSelected: setPage,
  }
  return (
    <div className="sidebars">
      <div>
        <NavigationSidebar
          {...shared}
          expanded={expanded}
          onToggle={() => setExpanded(!expanded)}
        />
        <p>{pages[page]![0]}</p>
      </div>
      <div>
        <NavigationSidebar {...shared} expanded={false} />
        <p>{pages[page]![0]}</p>
      </div>
      <div className="dock-page">
        <p>{'What lies behind the dock shows through its glass. '.repeat(12)}</p>
        <NavigationDock
          {...shared}
          destinations={pages.map(([label, glyph]) => ({
            glyph,
            label,
            icon: label === 'Me' ? '🦊' : undefined,
          }))}
        />
      </div>
    </div>
  )
}
