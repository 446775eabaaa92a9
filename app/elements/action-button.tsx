import { FilledButton } from '../../kit/controls/button.tsx'
import type { Glyph } from '../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import './action-button.css'
import './text.css'

interface SimpleActionButtonProps {
  label: string
  /** Without it the button can't be used. */
  onPressed?: () => void
  glyph?: Glyph
  /** Whether it is what a person most likely came for. */
  primary?: boolean
  /** Only shows that something is under way; it doesn't keep the button from being pressed. */
  busy?: boolean
}

/** The button of the simple pages. */
export function SimpleActionButton(props: SimpleActionButtonProps) {
  const { label, onPressed, glyph, primary = false, busy = false } = props
  return (
    <FilledButton
      className="simple-action-button"
      data-primary={primary}
      // A disabled button would drop the focus while the work that it began goes on.
      disabled={!onPressed && !busy}
      aria-disabled={!onPressed}
      aria-busy={busy}
      icon={busy ? <ActivityIndicator /> : glyph && <GlyphIcon glyph={glyph} />}
      onClick={onPressed}
    >
      {label}
    </FilledButton>
  )
}
