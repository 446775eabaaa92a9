import { openAs } from '../../account/testing/open-app.ts'
import type { Notifier } from '../../state/container/notifier.ts'
import type { NotifierProvider } from '../../state/container/provider.ts'
import { platformAgentProvider } from '../agent.ts'

/** The app against the played service, with the overview of an account such as "agent" loaded. */
export async function signInAs(name: string) {
  const { service, state, account, signIn } = await openAs()
  const become = async (name: string) => {
    await signIn(name)
    await state.notifier(platformAgentProvider).refresh()
    return state.notifier(platformAgentProvider)
  }
  /** Keeps a notifier, as the page does that shows it. */
  const show = <N extends Notifier<any>>(provider: NotifierProvider<N>) => {
    state.listen(provider, () => {})
    return state.notifier(provider)
  }
  return { service, state, account, become, show, agent: await become(name) }
}
