import type { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { lazyPage } from '../../elements/pages/lazy-page.tsx'
import type { Access } from '../../state/container/scope.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { sessionProvider } from '../session/signed-in.ts'

type StateAccess = Pick<Access, 'read'>

const PlatformLoginPage = lazyPage(
  async () => (await import('./password/page.tsx')).PlatformLoginPage,
)

/** Opens the sign-in page unless somebody is signed in. Returns whether somebody is afterwards. */
export async function ensurePlatformLogin(
  { read }: StateAccess,
  navigator: BaseNavigator,
): Promise<boolean> {
  const isSignedIn = () => read(sessionProvider) !== null
  if (!isSignedIn()) await navigator.push(() => <PlatformLoginPage />)
  return isSignedIn()
}

/** Runs an action that needs an account. Guests have to sign in first. */
export async function runPlatformLoginAction(
  access: StateAccess,
  navigator: BaseNavigator,
  action: () => unknown,
): Promise<void> {
  if (await ensurePlatformLogin(access, navigator)) await action()
}

/** The hook for `runPlatformLoginAction`. The action doesn't run if the page was closed meanwhile. */
export function useLoginAction(): (action: () => unknown) => Promise<void> {
  const container = useContainer()
  const { route } = useRoute()
  return (action) =>
    runPlatformLoginAction(container, route.navigator, () => !route.isLeaving && action())
}
