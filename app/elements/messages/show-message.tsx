import type { ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { showFloatingDialog } from '../../../kit/dialogs/show-floating-dialog.tsx'
import type { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'

/** Something told, with a button to agree and perhaps one to decline. */
export interface Message {
  readonly title: string
  readonly text: ReactNode
  readonly confirmText: string
  readonly cancelText?: string
  readonly destructive?: boolean
  /** Whether it can be closed without an answer; it can when this is missing. */
  readonly dismissible?: boolean
}

/** Gives whether the person agrees, or null when they closed it without an answer. */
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
