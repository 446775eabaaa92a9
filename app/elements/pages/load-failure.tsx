import { FilledButton } from '../../../kit/controls/button.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AppGlyphs } from '../app-glyphs.ts'

/** Stands in place of all that a page would show. */
export function LoadFailure({ message, onRetry }: { message?: string; onRetry: () => void }) {
  const texts = useAppLocalizations()
  return (
    <NullStatus
      // The start needs this one, and none of the others of `NullStatusIllustration`.
      illustration={{ glyph: AppGlyphs.alert, isError: true }}
      title={texts.pageLoadFailed}
      message={message}
      action={<FilledButton onClick={onRetry}>{texts.retry}</FilledButton>}
    />
  )
}
