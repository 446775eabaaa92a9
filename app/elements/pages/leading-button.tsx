import { GlassButtons } from '../../../kit/controls/button-glass.tsx'
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import { targetPlatform } from '../../../kit/theme/platform.ts'
import { BarSlot } from './bar-slot.tsx'
import { usePagePlace } from './page-place.ts'

/** How the button at the start of the app bar leaves the page. In a sheet, it always closes the sheet. */
export interface WaysOut {
  /** Called in place of going back. */
  onBack?: () => void
  /** Makes this a close button. */
  onClose?: () => void
  /** Shows the back button as an arrow without background. */
  plainBack?: boolean
}

/** The back or close button at the start of an app bar. A first page has none. */
export function LeadingButton({ onBack, onClose, plainBack }: WaysOut) {
  const { route } = useRoute()
  const { isInSheet, isPushed } = usePagePlace()
  const goBack = () => void route.goBack()
  const close = isInSheet ? goBack : onClose
  const back = onBack ?? (isPushed ? goBack : undefined)
  if (!close && !back) return null
  return (
    <BarSlot part="leading">
      <PopButton onClose={close} onBack={back} plainBack={plainBack} />
    </BarSlot>
  )
}

function PopButton({ onClose, onBack, plainBack }: WaysOut) {
  const texts = useUiLocalizations()
  if (onClose) {
    return (
      <AppBarActionButton
        data={{ glyph: Glyphs.close, tooltip: texts.close, onPressed: onClose }}
      />
    )
  }
  if (plainBack) {
    return (
      <GlassButtons value={false}>
        <IconButton className="plain-back" tooltip={texts.back} onClick={onBack}>
          <GlyphIcon glyph={Glyphs.backArrow} size={18} />
        </IconButton>
      </GlassButtons>
    )
  }
  return (
    <AppBarActionButton data={{ glyph: backGlyph(), tooltip: texts.back, onPressed: onBack }} />
  )
}

/** The back icon of the current operating system. */
export const backGlyph = () =>
  ['ios', 'macos'].includes(targetPlatform()) ? Glyphs.backChevron : Glyphs.backArrow
