import { Component, type ReactNode } from 'react'
import type { Device } from '../../../device/device.ts'
import { clearAppData } from './clear-app-data.ts'
import { InitErrorApp } from './init-error-app.tsx'

interface StartUpProps {
  device: Device
  /** The first screen, or why there is none. */
  outcome: PromiseSettledResult<ReactNode>
}

/** Shows the app when it has started. When that fails, or the app can't be drawn, shows what happened in its place. */
export class StartUp extends Component<StartUpProps> {
  override readonly state: { failure?: { error: unknown } } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  override render() {
    const { device, outcome } = this.props
    const { failure } = this.state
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

function Started({ outcome }: Pick<StartUpProps, 'outcome'>) {
  if (outcome.status === 'rejected') throw outcome.reason
  return outcome.value
}
