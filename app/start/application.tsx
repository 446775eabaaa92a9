import { type ReactNode, useEffect, useState } from 'react'
import { Navigator } from '../../kit/routes/navigator.tsx'
import { LumiraApp } from '../../kit/shell/lumira-app.tsx'
import { PageFailureScope } from '../../kit/status/failure-boundary.tsx'
import { bannersProvider } from '../elements/messages/banners.ts'
import { PageFailure } from '../elements/pages/load-failure.tsx'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { HomePage } from '../home/home-page.tsx'
import { PlatformNotificationPopupHost } from '../notices/popups/host.tsx'
import type { StateContainer } from '../state/container/container.ts'
import { StateContext, useProvider } from '../state/container/use-provider.ts'
import { globalStateProvider, initProvider, safeModeProvider } from '../state/global-state.ts'
import { floatingImeProvider } from '../state/machine/app-plugin.ts'
import { isTelevisionProvider } from '../state/machine/facts.ts'
import { themeSettingProvider } from '../state/settings.ts'
import { isMobileViewProvider, overlayTopOffsetProvider } from '../state/view/size.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { appThemeProvider } from './app-theme.ts'
import { HomeBackScopeContainer } from './home-back-scope.tsx'
import { LaunchView } from './launch/launch-view.tsx'
import './application.css'

/** The root component of the app. Unmounting it disposes the state. */
export function Application({ state }: { state: StateContainer }) {
  // Deferred, because React runs the clean-up of the screens after this one, and they may still use the state.
  useEffect(() => () => queueMicrotask(() => state.dispose()), [state])
  return (
    <StateContext value={state}>
      <Root>
        <PageFailureScope value={PageFailure}>
          <Navigator navigator={state.read(rootNavigatorProvider)}>
            <PlatformNotificationPopupHost>
              <LaunchGate>
                <HomeBackScopeContainer>
                  <HomePage />
                </HomeBackScopeContainer>
              </LaunchGate>
            </PlatformNotificationPopupHost>
          </Navigator>
        </PageFailureScope>
        <SafeModeBanner />
      </Root>
    </StateContext>
  )
}

/** Applies the settings for theme, text size and input devices. */
function Root({ children }: { children: ReactNode }) {
  const { enable, scale } = useProvider(themeSettingProvider, ({ textScale }) => textScale)
  const glass = useProvider(themeSettingProvider, ({ liquidGlass }) => liquidGlass)
  return (
    <LumiraApp
      theme={useProvider(appThemeProvider)}
      isMobile={useProvider(isMobileViewProvider)}
      texts={useAppLocalizations()}
      banners={useProvider(bannersProvider)}
      bannerTopOffset={useProvider(overlayTopOffsetProvider)}
      remoteFocus={useProvider(isTelevisionProvider)}
      keyboardFloating={useProvider(floatingImeProvider)}
      textScaleFactor={enable ? scale : undefined}
      minTextScaleFactor={0.8}
      maxTextScaleFactor={1.4}
      glassQuality={glass === 'none' ? undefined : glass}
    >
      {children}
    </LumiraApp>
  )
}

/** Reminds the person of the safe mode, in which the app doesn't handle the device's traffic. */
function SafeModeBanner() {
  return useProvider(safeModeProvider) && <p className="safe-mode">SAFE MODE</p>
}

/** Shows the launch screen until the launch has ended, but for 12 seconds at most. */
function LaunchGate({ children }: { children: ReactNode }) {
  const attaching = useProvider(globalStateProvider, (state) => state.attaching)
  const initialised = useProvider(initProvider)
  const [released, setReleased] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setReleased, 12_000, true)
    return () => clearTimeout(timer)
  }, [])
  return attaching && !initialised && !released ? <LaunchView /> : children
}
