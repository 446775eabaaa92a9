import { canConnectProvider } from '../../account/plan/active-plan.ts'
import { simpleConnectionActionProvider } from '../../connection/toggle-action.ts'
import { isStartProvider } from '../../state/connection.ts'
import { derive } from '../../state/container/provide.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { nextStepProvider } from '../../store/next-step.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { connectionStatusProvider, lacksLinesProvider } from './connection-status.ts'

/** The state and action of the buttons that connect and disconnect. */
export interface ConnectionControl {
  readonly label: string
  readonly isBusy: boolean
  /** Whether the person is connected, so that `press` disconnects. */
  readonly isOn: boolean
  /** Connects or disconnects. Does nothing while `isBusy`. */
  readonly press: () => void
}

/** What the person has to do before they can connect, such as signing in; null while connected. */
const missingStepProvider = derive(({ watch }) => {
  const isReady = () => watch(canConnectProvider) && !watch(lacksLinesProvider)
  return watch(isStartProvider) || isReady() ? null : watch(nextStepProvider)
})

/** Controls the connection. If the person can't connect yet, `press` opens the next step towards that. */
export function useConnectionControl(): ConnectionControl {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const isOn = useProvider(isStartProvider)
  const missingStep = useProvider(missingStepProvider)
  const isBusy = useProvider(connectionStatusProvider, (status) => status === 'connecting')
  if (missingStep) {
    const { label, run } = missingStep
    return { label: label(texts), isBusy: !run, isOn, press: () => run?.() }
  }
  const label = isBusy ? texts.connecting : isOn ? texts.simpleDisconnect : texts.simpleConnect
  const toggle = () => void notifier(simpleConnectionActionProvider).toggle()
  return { label, isBusy, isOn, press: () => !isBusy && toggle() }
}
