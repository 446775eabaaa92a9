import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { PopupAnchor } from '../../../kit/popups/popup-anchor.tsx'
import type { PopupMenuItem } from '../../../kit/popups/popup-menu-item.ts'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'

/** Opens what a bar has no room for. */
export function OverflowButton({ rows }: { rows: readonly PopupMenuItem[] }) {
  const texts = useUiLocalizations()
  return (
    <PopupAnchor items={rows}>
      <IconButton tooltip={texts.more}>
        <GlyphIcon glyph={Glyphs.more} />
      </IconButton>
    </PopupAnchor>
  )
}
