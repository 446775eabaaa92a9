/*
 * Shows the menu button at once, but disabled, and loads the popup code after mounting. When the
 * module arrives, the same button is wrapped in its `PopupAnchor` with the rows.
 */
import { useEffect, useState } from 'react'
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import type { PopupMenuItem } from '../../../kit/popups/popup-menu-item.ts'
import { BarItemGlyph } from '../../../kit/shell/bars/bar-item-glyph.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import { logFailure } from '../../common/log/log.ts'

/** The app bar's menu for actions that don't fit. Few bars have one, so the code of menus is loaded on demand. */
export function OverflowButton({ rows }: { rows: readonly PopupMenuItem[] }) {
  const texts = useUiLocalizations()
  const [popups, setPopups] = useState<Awaited<ReturnType<typeof loadPopups>>>()
  // Runs once per mount. After a failure the button stays disabled until it is mounted again.
  useEffect(() => {
    loadPopups().then(setPopups, (error: unknown) => logFailure('load menu', error))
  }, [])
  const button = (
    <IconButton tooltip={texts.more} disabled={!popups}>
      <BarItemGlyph>
        <GlyphIcon glyph={Glyphs.more} />
      </BarItemGlyph>
    </IconButton>
  )
  // The wrapper changes the element type at this place, so React mounts the button anew when the
  // menu is ready.
  return popups ? <popups.PopupAnchor items={rows}>{button}</popups.PopupAnchor> : button
}

/**
 * Has to be a dynamic import. The static ones bring in only a type from the popups, which leaves
 * no code behind.
 */
const loadPopups = () => import('../../../kit/popups/popup-anchor.tsx')
