import { useRef } from 'react'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { PopGuard } from '../../../kit/routes/pop-guard.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/app-bar.tsx'
import { AppBarActionButton } from '../../../kit/shell/app-bar-action-button.tsx'
import { LumiraScaffold } from '../../../kit/shell/scaffold.tsx'
import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { busy } from '../session/state.ts'
import { PlatformLoginLimitPanel } from './limit-panel.tsx'
import { PlatformLoginForm } from './login-form.tsx'
import { platformLoginStoreProvider, type SavedPlatformLogin } from './login-store.ts'
import './login-page.css'

/** Closes itself once the person is signed in. */
export function PlatformLoginPage() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { route } = useRoute()
  const isBusy = useProvider(platformAccountProvider, busy)
  const loginLimit = useProvider(platformAccountProvider, (account) => account.loginLimit)
  const tried = useRef<SavedPlatformLogin>(undefined)

  /** Gives whether the person is signed in now. */
  const finish = async (signIn: Promise<void>): Promise<boolean> => {
    await signIn
    if (notifier(platformAccountProvider).state.session === null) return false
    route.close(true)
    const remember = tried.current && notifier(platformLoginStoreProvider).record(tried.current)
    await remember?.catch((error) =>
      commonPrint.log(`Remembering the login failed: ${compactError(error)}`, 'warning'),
    )
    return true
  }
  const back = {
    glyph: Glyphs.backArrow,
    tooltip: texts.back,
    onPressed: isBusy ? undefined : () => void route.goBack(),
  }
  return (
    <PopGuard guard={isBusy ? () => false : undefined}>
      <LumiraScaffold
        bar={<AppBar leading={<AppBarActionButton data={back} />} title={texts.platformLogin} />}
        isLoading={isBusy}
      >
        <div className="login-page">
          {loginLimit ? (
            <PlatformLoginLimitPanel
              limit={loginLimit}
              onChosen={(ids) => void finish(notifier(platformAccountProvider).replaceDevices(ids))}
            />
          ) : (
            <PlatformLoginForm
              onSubmit={(login, remembers) => {
                const { email, password } = login
                tried.current = { email, password: remembers ? password : null }
                return finish(notifier(platformAccountProvider).login(email, password))
              }}
            />
          )}
        </div>
      </LumiraScaffold>
    </PopGuard>
  )
}
