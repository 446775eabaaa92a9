import { type ReactNode, useState } from 'react'
import { TextButton } from '../../kit/controls/button.tsx'
import { AlertDialog } from '../../kit/dialogs/alert-dialog.tsx'
import { logFailure } from '../common/log/log.ts'
import { InlineMessage } from '../elements/messages/inline-message.tsx'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'

interface ForcedUpdateDialogProps {
  notes: ReactNode
  updateLabel: string
  /** Throws if the person has to try again. */
  onUpdate: () => Promise<void>
}

/** Explains that an update is required, and starts it. The dialog can't be closed. */
export function ForcedUpdateDialog({ notes, updateLabel, onUpdate }: ForcedUpdateDialogProps) {
  const texts = useAppLocalizations()
  const [progress, setProgress] = useState<'updating' | 'failed' | null>(null)
  const isUpdating = progress === 'updating'
  const update = async () => {
    setProgress('updating')
    try {
      await onUpdate()
      setProgress(null)
    } catch (error) {
      logFailure('Forced update failed', error)
      setProgress('failed')
    }
  }
  return (
    <AlertDialog
      title={texts.discoverNewVersion}
      actions={
        <TextButton disabled={isUpdating} onClick={() => void update()}>
          {isUpdating ? texts.downloadingUpdate : updateLabel}
        </TextButton>
      }
    >
      <p>{texts.mandatoryUpdateTip}</p>
      {notes}
      {progress === 'failed' && <InlineMessage level="error" message={texts.updateFailed} />}
    </AlertDialog>
  )
}
