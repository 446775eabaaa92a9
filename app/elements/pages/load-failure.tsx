import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import type { FailureViewProps } from '../../../kit/status/failure-boundary.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AppGlyphs } from '../app-glyphs.ts'
import { Scaffold } from './scaffold.tsx'

interface LoadFailureProps extends FailureViewProps {
  message?: string
}

/** Replaces the content of a page that can't be shown. */
export function LoadFailure({ message, onRetry, autoFocus }: LoadFailureProps) {
  const texts = useAppLocalizations()
  return (
    <NullStatus
      // Not from `NullStatusIllustration`, so that the start needn't load all illustrations.
      illustration={{ glyph: AppGlyphs.alert, isError: true }}
      title={texts.pageLoadFailed}
      message={message}
      action={
        <FilledButton autoFocus={autoFocus} onClick={onRetry}>
          {texts.retry}
        </FilledButton>
      }
    />
  )
}

/** Replaces a whole page, sheet or dialog that can't be shown, and keeps its button to go back. */
export function PageFailure(failure: FailureViewProps) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  if (route.kind !== 'dialog') {
    return (
      <Scaffold>
        <LoadFailure {...failure} />
      </Scaffold>
    )
  }
  return (
    <AlertDialog
      title={texts.partFailed}
      actions={
        <>
          {/* A failed dialog can always be closed, even if it isn't dismissible. */}
          <TextButton onClick={() => route.close(null)}>{texts.close}</TextButton>
          <TextButton autoFocus onClick={failure.onRetry}>
            {texts.retry}
          </TextButton>
        </>
      }
    />
  )
}
