import { logFailure } from '../common/log/log.ts'
import type { Access } from '../state/container/scope.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { type BannerLevel, dialogsProvider } from './messages/dialogs.ts'

interface Asker {
  /** Whether to confirm a success, which isn't useful once the page is closed. Failures are always shown. */
  isWanted?: () => boolean
}

/** Copies a text to the clipboard, and shows a banner with the result. */
export async function copyText(
  { read }: Pick<Access, 'read'>,
  text: string,
  options: Asker & { level?: BannerLevel; confirmation?: string } = {},
): Promise<void> {
  const texts = currentAppLocalizations.value
  const { isWanted = () => true, level = 'success', confirmation = texts.copySuccess } = options
  try {
    await navigator.clipboard.writeText(text)
    if (isWanted()) read(dialogsProvider).showBanner(confirmation, { level })
  } catch (error) {
    logFailure('Copying failed', error)
    read(dialogsProvider).showBanner(texts.copyFailed, { level: 'error' })
  }
}

/**
 * Opens the system's share sheet with a text, and with the files if it accepts them. Without a share sheet, copies the
 * text. Browsers allow sharing only directly after a press: await nothing before this call.
 */
export async function shareText(
  access: Pick<Access, 'read'>,
  text: string,
  { files, isWanted = () => true }: Asker & { files?: File[] } = {},
): Promise<void> {
  if ('share' in navigator) {
    try {
      return await navigator.share(
        files && navigator.canShare({ files }) ? { text, files } : { text },
      )
    } catch (error) {
      // The person has closed the share sheet, or it is still open from an earlier press.
      if (['AbortError', 'InvalidStateError'].includes((error as Error).name)) return
      logFailure('Sharing failed', error)
    }
  }
  const confirmation = currentAppLocalizations.value.agentShareCopied
  if (isWanted()) await copyText(access, text, { isWanted, confirmation })
}
