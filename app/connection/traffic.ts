import { FixedList } from '../common/fixed-list.ts'
import { logFailure } from '../common/log/log.ts'
import { coreFailureLogLevel } from '../core/bridge/method-exception.ts'
import { Traffic } from '../core/reports/traffic.ts'
import { isStartProvider } from '../state/connection.ts'
import { Notifier } from '../state/container/notifier.ts'
import { hold, provide } from '../state/container/provide.ts'
import { coreHandlerProvider } from '../state/core.ts'
import { appVisibleProvider } from '../state/global-state.ts'
import { appSettingProvider } from '../state/settings.ts'

/** The core's traffic in each of the last 30 seconds. */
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

/** The core's total traffic since the connection was started. */
export const totalTrafficProvider = hold<Traffic>(Traffic.defaults)

/** Reads the traffic from the core every second while connected and visible. */
class TrafficMeter extends Notifier<void> {
  #isReading = false

  protected override build(): void {
    if (!this.watch(isStartProvider) || !this.watch(appVisibleProvider)) return
    const clock = setInterval(() => void this.updateTraffic(), 1000)
    this.onDispose(() => clearInterval(clock))
    void this.updateTraffic()
  }

  /** Reads the traffic, unless the previous request is still running. */
  async updateTraffic(): Promise<void> {
    if (this.#isReading) return
    this.#isReading = true
    const core = this.read(coreHandlerProvider)
    const { onlyStatisticsProxy } = this.read(appSettingProvider)
    const [current, total] = await Promise.all([
      core.getTraffic(onlyStatisticsProxy).catch(logTrafficFailure),
      core.getTotalTraffic(onlyStatisticsProxy).catch(logTrafficFailure),
    ])
    this.#isReading = false
    // The connection may have ended meanwhile, which has reset the traffic.
    if (!this.mounted) return
    if (current) this.notifier(trafficsProvider).addTraffic(current)
    if (total) this.notifier(totalTrafficProvider).set(total)
  }

  /** Resets the traffic after a connection. */
  forget(): void {
    void this.read(coreHandlerProvider).resetTraffic().catch(logTrafficFailure)
    this.notifier(trafficsProvider).clear()
    this.notifier(totalTrafficProvider).set(Traffic.defaults)
  }
}

export const trafficMeterProvider = provide(TrafficMeter)

const logTrafficFailure = (error: unknown) =>
  logFailure('updateTraffic error', error, coreFailureLogLevel(error))
