import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { Theme } from '../../kit/theme/theme.tsx'
import { BannerHost } from '../elements/banner-host.tsx'
import { DialogHost } from '../elements/dialog-host.tsx'
import type { StateContainer } from '../state/container.ts'
import { globalStateProvider, initProvider, safeModeProvider } from '../state/global-state.ts'
import { themeSettingProvider } from '../state/settings.ts'
import { StateContext, useProvider } from '../state/use-provider.ts'
import { appThemeProvider } from './app-theme.ts'
import { LaunchView } from './launch-view.tsx'
import { Shell } from './shell.tsx'
import './application.css'

/** The app on the screen. Its state ends with it. */
export function Application({ state }: { state: StateContainer }) {
  useEffect(() => () => state.dispose(), [state])
  return (
    <StateContext value={state}>
      <AppTheme>
        <DialogHost>
          <LaunchGate>
            <Shell />
          </LaunchGate>
        </DialogHost>
        <BannerHost />
        <SafeModeBanner />
      </AppTheme>
    </StateContext>
  )
}

function AppTheme({ children }: { children: ReactNode }) {
  const theme = useProvider(appThemeProvider)
  const { enable, scale } = useProvider(themeSettingProvider, ({ textScale }) => textScale)
  const textScale = enable ? Math.min(Math.max(scale, 0.8), 1.4) : 1
  useLayoutEffect(() => {
    document.documentElement.style.fontSize = `${textScale * 100}%`
  }, [textScale])
  return <Theme data={theme}>{children}</Theme>
}

/** Reminds the person that the app leaves the traffic of the device alone. */
function SafeModeBanner() {
  return useProvider(safeModeProvider) && <p className="safe-mode">SAFE MODE</p>
}

/** Shows the steps of the launch instead of the app, though not for longer than 12 seconds. */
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
