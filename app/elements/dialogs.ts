import type { ReactNode } from 'react'
import type { BannerLevel } from '../../kit/banners/banner-queue.ts'
import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { deviceProvider } from '../state/device.ts'
import { derive } from '../state/provide.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { bannersProvider } from './banners.ts'
import { type Message, openDialogsProvider, type View } from './open-dialogs.ts'

export type { BannerLevel }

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

/** What they show is drawn by `DialogHost` and the root of the app. */
export const dialogsProvider = derive(({ read, notifier }): Dialogs => {
  const open = <Answer>(content: Message | View, dismissible: boolean) =>
    notifier(openDialogsProvider).open(content, dismissible) as Promise<Answer | null>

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
      return open({ title, text, confirmText, cancelText, destructive }, true)
    },
    showAlert(text, { title, dismissible = true }) {
      const confirmText = currentAppLocalizations.value.confirm
      const message = { title, text, confirmText, cancelText: null, destructive: false }
      return open(message, dismissible)
    },
    showSaveChanges: () => dialogs.showMessage(currentAppLocalizations.value.saveChanges),
    showCommonDialog: (view, { dismissible = true } = {}) => open(view as View, dismissible),
    async openUrl(url) {
      const texts = currentAppLocalizations.value
      const options = { title: texts.externalLink, confirmText: texts.go }
      if (!(await dialogs.showMessage(url, options))) return
      try {
        await read(deviceProvider).links.open(url)
      } catch (error) {
        commonPrint.log(`Opening a link failed: ${compactError(error)}`, 'warning')
        dialogs.showBanner(texts.platformRequestFailed, { level: 'error' })
      }
    },
  }
  return dialogs
})
