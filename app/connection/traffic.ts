import { FixedList } from '../common/fixed-list.ts'
import { Traffic } from '../core/traffic.ts'
import { Notifier } from '../state/notifier.ts'
import { hold, provide } from '../state/provide.ts'

/** What the core carried in each of the last seconds. */
export class Traffics extends Notifier<FixedList<Traffic>> {
  protected override build(): FixedList<Traffic> {
    return new FixedList<Traffic>(30)
  }

  addTraffic(traffic: Traffic): void {
    this.state = this.state.append(traffic)
  }

  clear(): void {
    this.state = this.build()
  }
}

export const trafficsProvider = provide(Traffics)

/** What the core has carried since the connection was started. */
export const totalTrafficProvider = hold<Traffic>(Traffic.defaults)
