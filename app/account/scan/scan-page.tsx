/*
 * Puts the scanner together: the video at the back, a bar with the buttons for closing and for the
 * album, and above the video either the overlay or an error. `useScanner` owns the camera and
 * closes the route with a code; this page shows its state and passes presses back to it. The
 * route's result is null when the person closes the page without a code.
 */
import { useMemo, useState } from 'react'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/bars/app-bar.tsx'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { Theme, useTheme } from '../../../kit/theme/theme.tsx'
import type { ThemeData } from '../../../kit/theme/theme-data.ts'
import { NullStatusIllustration } from '../../elements/icons/illustrations.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { genColorSchemeProvider } from '../../state/view/theme.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AccountGlyphs } from '../glyphs.ts'
import type { CameraError } from './camera.ts'
import { ScanFrame } from './frame.tsx'
import { useScanner } from './use-scanner.ts'
import './scan-page.css'

/** The QR scanner, which closes with the sign-in code that it has read. It always has the dark theme. */
export function ScanPage() {
  const texts = useAppLocalizations()
  const { route, isLeaving } = useRoute()
  const { phase, error, torch, camera, video, sawInvalid, pickFromAlbum } = useScanner()
  // Follows `isRunning` until the page starts to leave, and then keeps its last value.
  const [hasRun, setHasRun] = useState(false)
  const isRunning = phase === 'running'
  // Leaving makes `useScanner` stop the camera. Without the check of `isLeaving`, `data-open`
  // would turn false while the page is still on its way out. Setting state during a render is
  // allowed here because the two values are equal in the next one, which ends the repetition.
  if (hasRun !== isRunning && !isLeaving) setHasRun(isRunning)
  const close = { glyph: Glyphs.close, tooltip: texts.close, onPressed: () => route.close(null) }
  const album = {
    glyph: AccountGlyphs.picture,
    tooltip: texts.pickFromAlbum,
    onPressed: () => void pickFromAlbum(),
  }
  // The video is rendered even beside an error. `useScanner` attaches the stream when the phase
  // becomes `running`, and skips this if the element isn't there.
  return (
    <Theme data={useDarkTheme()}>
      <main
        id={route.titleId}
        className="scan-page"
        aria-label={texts.platformScanTitle}
        ref={keepFocusWithin}
      >
        <video ref={video} data-open={hasRun} autoPlay muted playsInline disablePictureInPicture />
        <TonalButtonTheme size="bar">
          <AppBar
            leading={<AppBarActionButton data={close} />}
            actions={<AppBarActionButton data={album} />}
          />
        </TonalButtonTheme>
        {error ? (
          <ScannerError error={error} onRetry={() => void camera.start()} />
        ) : (
          <ScanFrame
            isRunning={isRunning}
            sawInvalid={sawInvalid}
            torch={torch}
            onTorch={() => void camera.toggleTorch()}
          />
        )}
      </main>
    </Theme>
  )
}

/**
 * Takes everything from the surrounding theme but its colours. `elevatedColorScheme` is cleared
 * explicitly, since the spread would otherwise bring along the one that belongs to the surrounding
 * scheme.
 */
function useDarkTheme(): ThemeData {
  const theme = useTheme()
  const colorScheme = useProvider(genColorSchemeProvider('dark'))
  // The page renders again with each change of the camera's state; the memo hands the same object
  // to `Theme` until the theme or the scheme changes.
  return useMemo(
    () => ({ ...theme, colorScheme, elevatedColorScheme: undefined }),
    [theme, colorScheme],
  )
}

/**
 * Tells a refused permission apart from the other errors, which share one title and have no
 * message. Retry is offered for each error except `unsupported`, where another attempt would end
 * the same way.
 */
function ScannerError({ error, onRetry }: { error: CameraError; onRetry: () => void }) {
  const texts = useAppLocalizations()
  const isRefused = error === 'permission'
  return (
    <div className="scanner-error">
      <NullStatus
        illustration={isRefused ? NullStatusIllustration.permission : NullStatusIllustration.camera}
        title={isRefused ? texts.cameraPermissionRequired : texts.cameraUnavailable}
        message={isRefused ? texts.cameraPermissionDesc : undefined}
        // A page can't open the settings of its browser.
        action={
          error !== 'unsupported' && <FilledButton onClick={onRetry}>{texts.retry}</FilledButton>
        }
      />
    </div>
  )
}
