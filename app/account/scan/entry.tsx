/*
 * Leads from a button in the app bar through the scanner to the approval page. The scanner hands
 * over the scanned payload as the result of its route, and the approval page is opened with it.
 * The session is checked first, since approving needs a signed-in phone.
 */
import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { lazyPage } from '../../elements/pages/lazy-page.tsx'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import type { PlatformQrPayload } from '../../platform/operations/qr-sign-in.ts'
import type { Access } from '../../state/container/scope.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { sessionProvider } from '../session/signed-in.ts'
import { ensurePlatformLogin } from '../sign-in/gate.tsx'

/**
 * Both pages are imported dynamically, which keeps their code out of this module's static imports.
 */
const ScanPage = lazyPage(async () => (await import('./scan-page.tsx')).ScanPage)
const PlatformQrConfirmPage = lazyPage(
  async () => (await import('./confirm-page.tsx')).PlatformQrConfirmPage,
)

/** Opens the scanner for a computer's QR code, and then the approval. Guests get the sign-in page instead. */
export async function openPlatformScanLogin(
  { read }: Pick<Access, 'read'>,
  navigator: BaseNavigator,
): Promise<void> {
  if (read(sessionProvider) === null) {
    // The scanner doesn't follow a sign-in by itself; the person has to open it again.
    await ensurePlatformLogin({ read }, navigator)
    return
  }
  // The scanner covers the whole window.
  const payload = await read(rootNavigatorProvider).push<PlatformQrPayload>(() => <ScanPage />)
  // Leaving the scanner without a payload ends the flow here. The approval goes onto the caller's
  // navigator, not the root one that held the scanner.
  if (payload) await navigator.push(() => <PlatformQrConfirmPage payload={payload} />)
}

/** The app bar's button that opens the scanner. */
export function PlatformScanEntry() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  const onPressed = () => void openPlatformScanLogin(container, navigator)
  return (
    <AppBarActionButton
      data={{ glyph: AppGlyphs.qrCode, tooltip: texts.platformScanTitle, onPressed }}
    />
  )
}
