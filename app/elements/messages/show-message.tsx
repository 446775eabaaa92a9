import type { ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { showFloatingDialog } from '../../../kit/dialogs/show-floating-dialog.tsx'
import type { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'

/** The content of a dialog with a button to confirm, and with `cancelText` also one to cancel. */
export interface Message {
  readonly title: string
  readonly text: ReactNode
  readonly confirmText: string
  readonly cancelText?: string
  readonly destructive?: boolean
  /** Whether the dialog can be closed without an answer; true by default. */
  readonly dismissible?: boolean
}

/** Returns whether the person confirms, or null when they close the dialog without an answer. */
export function showMessage(navigator: BaseNavigator, message: Message): Promise<boolean | null> {
  const { title, text, confirmText, cancelText, destructive = false, dismissible } = message
  return showFloatingDialog<boolean>(
    navigator,
    (close) => (
      <AlertDialog
        title={title}
        destructive={destructive}
        actions={
          <>
            {cancelText !== undefined && (
              <TextButton autoFocus={destructive} onClick={() => close(false)}>
                {cancelText}
              </TextButton>
            )}
            <TextButton autoFocus={!destructive} onClick={() => close(true)}>
              {confirmText}
            </TextButton>
          </>
        }
      >
        {text}
      </AlertDialog>
    ),
    { dismissible },
  )
}
