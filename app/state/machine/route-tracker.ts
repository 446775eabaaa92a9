import { Notifier } from '../container/notifier.ts'
import { provide } from '../container/provide.ts'

/** Counts events after which the network route may have changed. */
export interface RouteState {
  /** How often the app came back to the foreground. */
  readonly resumes: number
  /** Rises when the machine itself has changed networks. */
  readonly hostEpoch: number
}

export class RouteTracker extends Notifier<RouteState> {
  protected override build(): RouteState {
    return { resumes: 0, hostEpoch: 0 }
  }

  markResumed(): void {
    this.state = { ...this.state, resumes: this.state.resumes + 1 }
  }

  bumpHostEpoch(): void {
    this.state = { ...this.state, hostEpoch: this.state.hostEpoch + 1 }
  }
}

export const routeTrackerProvider = provide(RouteTracker)
