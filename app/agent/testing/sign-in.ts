import { openAs } from '../../account/testing/open-app.ts'
import type { Notifier } from '../../state/container/notifier.ts'
import type { NotifierProvider } from '../../state/container/provider.ts'
import { platformAgentProvider } from '../agent.ts'

/** Opens the app with the played service, signed in as an account such as "agent", whose overview is loaded. */
export async function signInAs(name: string) {
  const { service, state, account, signIn } = await openAs()
  const become = async (name: string) => {
    await signIn(name)
    await state.notifier(platformAgentProvider).refresh()
    return state.notifier(platformAgentProvider)
  }
  /** Returns a notifier and keeps it alive with a listener, as an open page would. */
  const show = <N extends Notifier<any>>(provider: NotifierProvider<N>) => {
    state.listen(provider, () => {})
    return state.notifier(provider)
  }
  return { service, state, account, become, show, agent: await become(name) }
}
