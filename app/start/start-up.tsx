import { Component, type ReactNode } from 'react'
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
  override readonly state: { screen?: ReactNode; failure?: { error: unknown } } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  // Not by `Suspense`, which would hold the app back until its fallback has stood for 300 milliseconds.
  override componentDidMount() {
    this.props.app.then(
      (screen) => this.setState({ screen }),
      (error: unknown) => {
        reportError(error)
        this.setState({ failure: { error } })
      },
    )
  }

  override render() {
    const { device } = this.props
    const { screen = <StartPage />, failure } = this.state
    if (failure) {
      return (
        <InitErrorApp
          error={failure.error}
          clearData={() => clearAppData(device)}
          exit={() => device.system.exit()}
        />
      )
    }
    return screen
  }
}
