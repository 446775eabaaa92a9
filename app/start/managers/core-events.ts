/*
 * Takes the messages of the service channel and turns them into changes of the app's state,
 * banners or actions. `#take` tells single events, JSON batches and the end of the connection
 * apart; reports go on to `#dispatch`, which picks a handler by type and keeps an error in it from
 * reaching the others. Handlers get unparsed data and write to other notifiers. Repeated crashes
 * share a timestamp and one debounced restart, which is cancelled with the notifier.
 */
import { type ChannelEvent, serviceChannel } from '../../../device/channels.ts'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import { commonPrint, logFailure } from '../../common/log/log.ts'
import { followChannel } from '../../common/machine/follow-channel.ts'
import type { Json } from '../../common/records/json.ts'
import { integer, listOf, string } from '../../common/records/kind.ts'
import { debouncer, throttler } from '../../common/tasks/keyed-tasks.ts'
import { coreLibProvider } from '../../connection/core-lib.ts'
import { providersProvider } from '../../connection/providers.ts'
import {
  dnsQueriesProvider,
  dnsQueryCountProvider,
  requestCountProvider,
  requestsProvider,
} from '../../connection/requests.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { Delay } from '../../core/groups/delay.ts'
import { DnsQuery } from '../../core/reports/dns-query.ts'
import { Log } from '../../core/reports/log.ts'
import { TrackerInfo } from '../../core/reports/tracker-info.ts'
import { type BannerLevel, dialogsProvider } from '../../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { delayTestActionProvider } from '../../lines/delays/delay-test-action.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { geoResourceActionProvider } from '../../profiles/downloads/geo-resource-action.ts'
import { isStartProvider } from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { logsProvider } from '../../state/logs.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { routeTrackerProvider } from '../../state/machine/route-tracker.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'

/** Dispatches the events of the core and the VPN service. */
class CoreEvents extends Notifier<void> {
  /**
   * Time of the last crash. With -Infinity, the first crash never counts as repeated, even in the
   * page's first minute, when `performance.now()` is still below 60,000.
   */
  #crashed = -Infinity

  protected override build(): void {
    const { channels } = this.read(deviceProvider)
    this.onDispose(followChannel(channels, serviceChannel, (event) => this.#take(event)))
    // The debouncer isn't owned by this notifier, so a pending restart would otherwise still fire
    // after disposal.
    this.onDispose(() => debouncer.cancel('restartCore'))
  }

  #take({ method, argument }: ChannelEvent): void {
    if (method === 'event') this.#dispatch(argument as CoreReport)
    else if (method === 'reports') {
      // A batch is a JSON text with an array. Its reports are dispatched in order, each with its
      // own error handling, so a bad one doesn't hold up the rest.
      for (const report of JSON.parse(String(argument)) as CoreReport[]) this.#dispatch(report)
    }
    // The connection has ended, but not by the app. If the core is restarting, the connection is restored after that.
    else if (method === 'stopped' && this.read(coreStatusProvider) !== 'connecting') {
      const stop = () => this.notifier(setupActionProvider).setRunning(false)
      void this.notifier(taskRunnerProvider).safeRun(stop)
    }
  }

  #dispatch({ type, data }: CoreReport): void {
    try {
      // A newer core may send unknown events.
      this.#handlers[type]?.(data)
    } catch (error) {
      logFailure(`Unable to dispatch Core event ${type}`, error, 'error')
    }
  }

  /**
   * The record type makes a missing handler for a known event type a compile error.
   */
  readonly #handlers: Readonly<Record<CoreEventType, (data: Json) => void>> = {
    log: (data) => {
      const line = Log.fromJson(data)
      this.notifier(logsProvider).add(line)
      if (line.logLevel === 'error') {
        // The list gets each line, but the banners share a throttle key, so a burst of errors
        // doesn't bring a burst of banners.
        throttler.call('coreErrorNotifier', () => this.#tell(line.payload, 'error'))
      }
    },
    delay: (data) => this.notifier(delayTestActionProvider).setDelay(Delay.fromJson(data)),
    request: (data) => {
      // Parsing comes first, so an unreadable request changes neither the list nor the count.
      this.notifier(requestsProvider).add(TrackerInfo.fromJson(data))
      this.notifier(requestCountProvider).update((count) => count + 1)
    },
    requestTraffic: (data) => this.notifier(requestsProvider).renew(TrackerInfo.fromJson(data)),
    dns: (data) => {
      this.notifier(dnsQueriesProvider).add(DnsQuery.fromJson(data))
      this.notifier(dnsQueryCountProvider).update((count) => count + 1)
    },
    loaded: () => {
      this.notifier(proxiesActionProvider).updateGroupsDebounce()
      const providers = this.notifier(providersProvider)
      // Each `loaded` restarts the 5-second wait, so a run of them syncs the providers once, after
      // the last.
      debouncer.call('loadedProvider', () => providers.syncProviders(), 5000)
    },
    crash: (data) => {
      commonPrint.log(`Core crashed: ${string.fromJson(data)}`, 'error')
      this.notifier(coreLibProvider).noteEnd()
      // Must be worked out before `#crashed` is overwritten, or the difference would be about 0
      // and each crash would look repeated. Crashes at 10 s and 50 s lie 40 s apart, so the second
      // is repeated; a gap of exactly 60 s still is.
      const isFirst = performance.now() - this.#crashed > repeatedCrashMs
      this.#crashed = performance.now()
      if (isFirst) return void this.notifier(setupActionProvider).restartCore()
      // After a second crash within a minute, the next core may crash too, so the restart waits. So does the host's.
      this.notifier(coreStatusProvider).set('disconnected')
      // `#goOn` relies on the 'disconnected' set above. A further crash during the wait starts the
      // wait anew.
      debouncer.call('restartCore', () => this.#goOn(), repeatedCrashMs)
      this.#tell(string.fromJson(data), 'error')
    },
    geoUpdate: (data) => this.notifier(geoResourceActionProvider).handleCoreUpdate(data),
    routeChanged: () => this.notifier(routeTrackerProvider).bumpHostEpoch(),
    dialerLoop: (data) => {
      // The second name is the one shown: ['Tokyo', 'Osaka', 'Tokyo'] gives 'Osaka'.
      const [, dialer = ''] = listOf(string).fromJson(data)
      const text = currentAppLocalizations.value.dialerProxyLoopStopped(dialer)
      throttler.call('dialerLoopNotifier', () => this.#tell(text, 'warning'))
    },
    lanRefused: (port) => {
      // Turned off before the port is parsed, so the setting changes even if the message can't be
      // made.
      this.notifier(patchClashConfigProvider).update((config) => ({ ...config, allowLan: false }))
      this.#tell(currentAppLocalizations.value.allowLanRefused(integer.fromJson(port)), 'error')
    },
  }

  /** Restarts the core if a connection is still waiting for it. */
  async #goOn(): Promise<void> {
    // Checked when the wait is over, not when the core crashed: by then the connection may have
    // been given up, or another start may have changed the status.
    const isWaiting = this.read(isStartProvider) && this.read(coreStatusProvider) === 'disconnected'
    if (isWaiting) await this.notifier(setupActionProvider).restartCore()
  }

  #tell(text: string, level: BannerLevel): void {
    this.read(dialogsProvider).showBanner(text, { level })
  }
}

/**
 * Both the longest gap at which a crash counts as repeated and the wait before its restart.
 */
const repeatedCrashMs = 60_000

/**
 * The casts to this type in `#take` verify nothing, so the shape of `data` is left to the
 * handlers' parsers.
 */
type CoreReport = { type: CoreEventType; data: Json }
type CoreEventType = CoreEvent['type'] | 'geoUpdate' | 'routeChanged'

export const coreEventsProvider = provide(CoreEvents)
