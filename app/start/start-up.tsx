import { Component, type ReactNode, useEffect, useState } from 'react'
import type { Device } from '../../device/device.ts'
import { StartPage } from './bare-page.tsx'
import { clearAppData } from './failure/clear-app-data.ts'
import { InitErrorApp } from './failure/init-error-app.tsx'

interface StartUpProps {
  device: Device
  /** The first screen, once everything is there that it needs. */
  app: Promise<ReactNode>
}

/** Shows the app when it has started. When that fails, or the app can't be drawn, shows what happened in its place. */
export class StartUp extends Component<StartUpProps> {
  override readonly state: { failure?: { error: unknown } } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  override render() {
    const { device, app } = this.props
    const { failure } = this.state
    if (failure) {
      return (
        <InitErrorApp
          error={failure.error}
          clearData={() => clearAppData(device)}
          exit={() => device.system.exit()}
        />
      )
    }
    return <Started app={app} />
  }
}

/** Not by `Suspense`, which would hold the app back until its fallback has stood for 300 milliseconds. */
function Started({ app }: Pick<StartUpProps, 'app'>) {
  const [outcome, setOutcome] = useState<PromiseSettledResult<ReactNode>>()
  useEffect(() => void Promise.allSettled([app]).then(([settled]) => setOutcome(settled)), [app])
  if (outcome?.status === 'rejected') throw outcome.reason
  return outcome ? outcome.value : <StartPage />
}
