import type { ReactNode } from 'react'
import { commonPrint } from '../common/log.ts'
import { derive } from '../state/provide.ts'

/** Tells and asks a person something, whatever is on the screen. An answer is null when they closed the question. */
export interface Dialogs {
  /** For a moment, at the top of the window. */
  showBanner(text: string, options?: { level?: BannerLevel; onTap?: () => void }): void
  showMessage(message: ReactNode, options?: MessageOptions): Promise<boolean | null>
  /** Waits until the person has taken note. */
  showAlert(message: ReactNode, options: AlertOptions): Promise<boolean | null>
  showSaveChanges(): Promise<boolean | null>
  /** Any view as a dialog, which is given the way to close itself with an answer. */
  showCommonDialog<Answer>(
    view: (close: (answer: Answer) => void) => ReactNode,
    options?: { dismissible?: boolean },
  ): Promise<Answer | null>
  /** Opens a link outside of the app, if the person agrees. */
  openUrl(url: string): Promise<void>
}

export type BannerLevel = 'info' | 'success' | 'warning' | 'error'

export interface MessageOptions {
  title?: string
  confirmText?: string
  cancelText?: string
  /** Whether agreeing destroys something. */
  destructive?: boolean
}

export interface AlertOptions {
  title: string
  /** Whether it can be closed without the button; it can when this is missing. */
  dismissible?: boolean
}

/** Until there is a screen to show them on, banners go to the log and questions stay without an answer. */
export const dialogsProvider = derive(
  (): Dialogs => ({
    showBanner(text) {
      if (text) commonPrint.log(`banner: ${text}`)
    },
    showMessage: async () => null,
    showAlert: async () => null,
    showSaveChanges: async () => null,
    showCommonDialog: async () => null,
    openUrl: async () => {},
  }),
)
