import { Component, type ReactNode } from 'react'
import type { Device } from '../../../device/device.ts'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { clearAppData } from './clear-app-data.ts'
import { InitErrorApp } from './init-error-app.tsx'
import { PageNotice } from './page-notice.tsx'

interface StartUpProps {
  device: Device
  /** The first screen, or the error that has prevented it. */
  outcome: PromiseSettledResult<ReactNode>
}

/** Shows the app or, if its start or rendering has failed, an error page. */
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
    // After a successful start, the data is fine and a reload helps. It doesn't interrupt the connection.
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
