import { Component, type ReactNode, Suspense, use } from 'react'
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
    return (
      <Suspense fallback={<StartPage />}>
        <Started app={app} />
      </Suspense>
    )
  }
}

const Started = ({ app }: Pick<StartUpProps, 'app'>) => use(app)
