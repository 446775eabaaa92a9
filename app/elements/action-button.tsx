import { FilledButton } from '../../kit/controls/button.tsx'
import type { Glyph } from '../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import './action-button.css'
import './text.css'

interface SimpleActionButtonProps {
  label: string
  /** Without this callback, the button is disabled. */
  onPressed?: () => void
  glyph?: Glyph
  /** Whether this is the page's main action. */
  primary?: boolean
  /** Shows a spinner. To disable the button too, leave out `onPressed`. */
  busy?: boolean
}

/** The button of the simple pages. */
export function SimpleActionButton(props: SimpleActionButtonProps) {
  const { label, onPressed, glyph, primary = false, busy = false } = props
  return (
    <FilledButton
      className="simple-action-button"
      data-primary={primary}
      // A disabled button would lose the focus while its own task is running.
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
