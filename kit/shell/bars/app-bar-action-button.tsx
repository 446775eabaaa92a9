/*
 * Turns the data of a bar's button into an icon button, which is disabled while it loads or when
 * it has no handler.
 */
import type { ReactNode } from 'react'
import { IconButton } from '../../controls/icon-button.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../indicators/activity-indicator.tsx'
import { BarItemGlyph } from './bar-item-glyph.tsx'
import type { IconButtonData } from './icon-button-data.ts'

interface AppBarActionProps {
  data: IconButtonData
  /** Replaces the glyph. */
  icon?: ReactNode
}

export function AppBarActionButton({ data, icon }: AppBarActionProps) {
  const { glyph, tooltip, onPressed, isLoading = false, isSelected } = data
  // The indicator stands outside BarItemGlyph, so GlyphSwap finds no glyph in a loading button and
  // has nothing to swap there.
  return (
    <IconButton
      tooltip={tooltip}
      isSelected={isSelected}
      disabled={isLoading || !onPressed}
      aria-busy={isLoading}
      onClick={onPressed}
    >
      {isLoading ? (
        <ActivityIndicator />
      ) : (
        <BarItemGlyph>{icon ?? <GlyphIcon glyph={glyph} />}</BarItemGlyph>
      )}
    </IconButton>
  )
}
