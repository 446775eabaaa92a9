import type { ReactNode } from 'react'
import type { BannerLevel } from '../../../kit/banners/banner-queue.ts'
import { showFloatingDialog } from '../../../kit/dialogs/show-floating-dialog.tsx'
import { commonPrint, logFailure } from '../../common/log/log.ts'
import { derive } from '../../state/container/provide.ts'
import { outsideProvider } from '../../state/machine/outside.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { rootNavigatorProvider } from '../pages/root-navigator.ts'
import { bannersProvider } from './banners.ts'
import { showMessage } from './show-message.tsx'

export type { BannerLevel }

/** Shows banners and dialogs over the whole app. A dialog's answer is null when it is closed without one. */
export interface Dialogs {
  /** Shows a short message at the top of the window for a few seconds. */
  showBanner(text: string, options?: { level?: BannerLevel; onTap?: () => void }): void
  showMessage(message: ReactNode, options?: MessageOptions): Promise<boolean | null>
  /** Shows a message with a single button. */
  showAlert(message: ReactNode, options: AlertOptions): Promise<boolean | null>
  showSaveChanges(): Promise<boolean | null>
  /** Shows any view as a dialog. The view closes itself by calling `close` with an answer. */
  showCommonDialog<Answer>(
    view: (close: (answer: Answer) => void) => ReactNode,
    options?: { dismissible?: boolean },
  ): Promise<Answer | null>
  /** Opens a link outside of the app, if the person confirms. If the URL has a secret, the dialog shows `shownAs`. */
  openUrl(url: string, options?: { shownAs?: string }): Promise<void>
  /** Opens a link outside of the app without a confirmation. A failure is shown in a banner. */
  openOutside(url: string): Promise<void>
}

interface MessageOptions {
  title?: string
  confirmText?: string
  cancelText?: string
  /** Whether confirming deletes something. */
  destructive?: boolean
}

interface AlertOptions {
  title: string
  /** Whether the alert can be closed without its button; true by default. */
  dismissible?: boolean
}

export const dialogsProvider = derive(({ read, notifier }): Dialogs => {
  const navigator = read(rootNavigatorProvider)
  const dialogs: Dialogs = {
    showBanner(text, { level = 'info', onTap } = {}) {
      if (!text) return
      commonPrint.log(`banner: ${text}`)
      read(bannersProvider).show(text, level, onTap)
    },
    showMessage(text, options = {}) {
      const texts = currentAppLocalizations.value
      const {
        title = texts.tip,
        confirmText = texts.confirm,
        cancelText = texts.cancel,
        destructive = false,
      } = options
      return showMessage(navigator, { title, text, confirmText, cancelText, destructive })
    },
    showAlert(text, options) {
      const confirmText = currentAppLocalizations.value.confirm
      return showMessage(navigator, { text, confirmText, ...options })
    },
    showSaveChanges: () => dialogs.showMessage(currentAppLocalizations.value.saveChanges),
    showCommonDialog: (view, options) => showFloatingDialog(navigator, view, options),
    async openUrl(url, { shownAs = new URL(url).href } = {}) {
      const texts = currentAppLocalizations.value
      const options = { title: texts.externalLink, confirmText: texts.go }
      if (await dialogs.showMessage(shownAs, options)) await dialogs.openOutside(url)
    },

    async openOutside(url) {
      try {
        await notifier(outsideProvider).open(url)
      } catch (error) {
        logFailure('Opening a link failed', error)
        dialogs.showBanner(currentAppLocalizations.value.platformRequestFailed, { level: 'error' })
      }
    },
  }
  return dialogs
})
