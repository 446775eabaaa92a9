import type { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { lazyPage } from '../../elements/pages/lazy-page.tsx'
import type { Access } from '../../state/container/scope.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { sessionProvider } from '../session/signed-in.ts'

type Reach = Pick<Access, 'read'>

const PlatformLoginPage = lazyPage(
  async () => (await import('./password/page.tsx')).PlatformLoginPage,
)

/** Gives whether the person is signed in. Whoever isn't gets the page for that first. */
export async function ensurePlatformLogin(
  { read }: Reach,
  navigator: BaseNavigator,
): Promise<boolean> {
  const isSignedIn = () => read(sessionProvider) !== null
  if (!isSignedIn()) await navigator.push(() => <PlatformLoginPage />)
  return isSignedIn()
}

/** Runs what needs an account, unless the person turns back without signing in. */
export async function runPlatformLoginAction(
  reach: Reach,
  navigator: BaseNavigator,
  action: () => unknown,
): Promise<void> {
  if (await ensurePlatformLogin(reach, navigator)) await action()
}

/** The same for a screen. When its page has gone meanwhile, nothing runs. */
export function useLoginAction(): (action: () => unknown) => Promise<void> {
  const container = useContainer()
  const { route } = useRoute()
  return (action) =>
    runPlatformLoginAction(container, route.navigator, () => !route.isLeaving && action())
}
