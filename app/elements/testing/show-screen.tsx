/*
 * Mounts a screen inside the providers and shell that the app's views expect, for browser tests.
 * The caller prepares the state container first, since the view size, banners and navigator are
 * read from it once, while rendering here. From then on this function owns the container and
 * disposes it when the test ends.
 */
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { onTestFinished } from 'vitest'
import { Navigator } from '../../../kit/routes/navigator.tsx'
import { LumiraApp } from '../../../kit/shell/lumira-app.tsx'
import { PageFailureScope } from '../../../kit/status/failure-boundary.tsx'
import { defaultTheme } from '../../../kit/theme/theme-data.ts'
import type { StateContainer } from '../../state/container/container.ts'
import { StateContext } from '../../state/container/use-provider.ts'
import { isMobileViewProvider } from '../../state/view/size.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { bannersProvider } from '../messages/banners.ts'
import { PageFailure } from '../pages/load-failure.tsx'
import { rootNavigatorProvider } from '../pages/root-navigator.ts'

/** Shows a screen with the app's theme, navigator and banners until the test ends, and then disposes the state. */
export function showScreen(state: StateContainer, screen: ReactNode): void {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // Registered before rendering, so that it also runs if the test fails. Unmounting comes first,
  // as mounted components may still use the state.
  onTestFinished(() => {
    root.unmount()
    state.dispose()
  })
  // React may render after this call returns, so tests should wait for elements to appear.
  root.render(
    <StateContext value={state}>
      <LumiraApp
        theme={defaultTheme()}
        isMobile={state.read(isMobileViewProvider)}
        texts={currentAppLocalizations.value}
        banners={state.read(bannersProvider)}
      >
        <PageFailureScope value={PageFailure}>
          <Navigator navigator={state.read(rootNavigatorProvider)}>{screen}</Navigator>
        </PageFailureScope>
      </LumiraApp>
    </StateContext>,
  )
}
