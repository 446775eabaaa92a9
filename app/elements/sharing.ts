import { logFailure } from '../common/log/log.ts'
import type { Access } from '../state/container/scope.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { type BannerLevel, dialogsProvider } from './messages/dialogs.ts'

interface Asker {
  /** Whether whoever asked is still on the screen. A failure is told all the same. */
  isWanted?: () => boolean
}

/** Puts a text on the clipboard, and tells the person how that went. */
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
 * Offers a text to the system's share sheet, with the files where it takes them. Without a sheet, the text is copied.
 * Browsers allow it only right after a press: nothing may be awaited before.
 */
export async function shareText(
  reach: Pick<Access, 'read'>,
  text: string,
  { files, isWanted = () => true }: Asker & { files?: File[] } = {},
): Promise<void> {
  if ('share' in navigator) {
    try {
      return await navigator.share(
        files && navigator.canShare({ files }) ? { text, files } : { text },
      )
    } catch (error) {
      // The person has closed the sheet, or it is open from the press before.
      if (['AbortError', 'InvalidStateError'].includes((error as Error).name)) return
      logFailure('Sharing failed', error)
    }
  }
  const confirmation = currentAppLocalizations.value.agentShareCopied
  if (isWanted()) await copyText(reach, text, { isWanted, confirmation })
}
