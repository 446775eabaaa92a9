import { Component, type ReactNode } from 'react'
import type { Device } from '../../../device/device.ts'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { clearAppData } from './clear-app-data.ts'
import { InitErrorApp } from './init-error-app.tsx'
import { PageNotice } from './page-notice.tsx'

interface StartUpProps {
  device: Device
  /** The first screen, or why there is none. */
  outcome: PromiseSettledResult<ReactNode>
}

/** Shows the app when it has started. When that fails, or the app can't be drawn, shows what happened in its place. */
export class StartUp extends Component<StartUpProps> {
  override readonly state: { failure?: { error: unknown } } = {}
  #hasStarted = false

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  override componentDidMount() {
    this.#hasStarted = !this.state.failure
  }

  override render() {
    const { device, outcome } = this.props
    const { failure } = this.state
    // Nothing is wrong with the data, and the connection outlasts a reload.
    if (failure && this.#hasStarted) return <Interrupted />
    if (failure) {
      return (
        <InitErrorApp
          error={failure.error}
          clearData={() => clearAppData(device)}
          askFacts={() => device.system.deviceFacts()}
          exit={() => device.system.exit()}
        />
      )
    }
    return <Started outcome={outcome} />
  }
}

function Interrupted() {
  const texts = useAppLocalizations()
  return (
    <PageNotice title={texts.pageLoadFailed}>
      <FilledButton autoFocus onClick={() => location.reload()}>
        {texts.retry}
      </FilledButton>
    </PageNotice>
  )
}

function Started({ outcome }: Pick<StartUpProps, 'outcome'>) {
  if (outcome.status === 'rejected') throw outcome.reason
  return outcome.value
}
