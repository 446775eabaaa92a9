import { debouncer } from '../common/tasks/keyed-tasks.ts'
import { SerialTaskScheduler } from '../common/tasks/serial-task-scheduler.ts'
import { CoreMethodException, isUnansweredCoreError } from '../core/bridge/method-exception.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { isStartProvider, startTimeProvider } from '../state/connection.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { safeModeProvider } from '../state/global-state.ts'
import { coreLibProvider } from './core-lib.ts'
import { runningVpnOptionsProvider } from './run-time.ts'
import { trafficMeterProvider } from './traffic.ts'
import { isVpnOutdatedProvider, vpnOptionsProvider } from './vpn-options.ts'
import { suspendProvider } from './wifi.ts'

/**
 * Starts and stops the connection, which is the core's port together with the VPN service. `startTimeProvider` shows
 * each request at once, and the latest request wins.
 */
class Running extends Notifier<void> {
  readonly #queue = new SerialTaskScheduler()
  #requests = 0

  protected override build(): void {
    this.read(trafficMeterProvider) // Starts the meter, which reads the traffic while there is a connection.
    this.listen(coreStatusProvider, (status) => {
      // When the core ends, so does the connection.
      if (status !== 'connected') this.notifier(runningVpnOptionsProvider).set(null)
    })
    this.listen(suspendProvider, () => debouncer.call('suspend', () => this.#syncSuspend()))
    this.onDispose(() => debouncer.cancel('suspend'))
  }

  /** Runs `connect`, which opens the connection with `open`. Returns its result: whether the connection is on. */
  async start(
    connect: (open: () => Promise<void>) => Promise<boolean>,
    startTime = this.read(startTimeProvider) ?? performance.now(),
  ): Promise<boolean> {
    const request = this.#ask(startTime)
    let isOn = false
    try {
      isOn = await connect(() => this.#carryOut(request))
      return isOn
    } finally {
      // A failed start may have opened the connection, which must not stay open unnoticed.
      if (!isOn && request === this.#requests) await this.#giveUp()
    }
  }

  /** Continues a connection from before a page reload, with this page's options. */
  async adopt(startTime: number): Promise<void> {
    const connect = async (open: () => Promise<void>) => {
      await open()
      return true
    }
    await this.start(connect, startTime)
  }

  /** Stops the connection. Throws if it is still open, or if that is unknown. */
  async stop(): Promise<void> {
    const startTime = this.read(startTimeProvider)
    const request = this.#ask(null)
    try {
      await this.#carryOut(request)
    } catch (error) {
      const goesOn = !isUnanswered(error) && request === this.#requests
      if (goesOn) this.notifier(startTimeProvider).set(startTime)
      throw error
    } finally {
      if (!this.read(isStartProvider)) this.notifier(trafficMeterProvider).forget()
    }
  }

  /** Pauses the connection in excluded Wi-Fi networks, and resumes it in others. */
  async #syncSuspend(): Promise<void> {
    if (!this.read(isStartProvider)) return
    const follow = async () => {
      await this.#carryOut(this.#requests)
      return true
    }
    // If the connection can't be resumed, it must not be shown as on.
    if (!(await this.notifier(taskRunnerProvider).safeRun(follow))) await this.#giveUp()
  }

  #ask(startTime: number | null): number {
    this.notifier(startTimeProvider).set(startTime)
    return ++this.#requests
  }

  async #giveUp(): Promise<void> {
    const request = this.#ask(null)
    await this.notifier(taskRunnerProvider).safeRun(() => this.#carryOut(request))
  }

  /** Carries out a request after those before it, unless there is a newer one by then. */
  #carryOut(request: number): Promise<void> {
    return this.#queue.run(async () => {
      if (request !== this.#requests || this.read(safeModeProvider)) return
      const options = this.read(vpnOptionsProvider)
      const listens = this.read(isStartProvider) && !this.read(suspendProvider)
      const running = this.notifier(runningVpnOptionsProvider)
      const core = this.notifier(coreLibProvider)
      const isOutdated = this.read(isVpnOutdatedProvider)
      try {
        if (!listens) await core.stopListener()
        else await (isOutdated ? core.restartListener() : core.startListener())
        running.set(listens ? options : null)
      } catch (error) {
        if (isUnanswered(error)) running.set(null)
        if (!isUnanswered(error) || request === this.#requests) throw error
      }
    })
  }
}

/** Whether it is unknown what the core or the VPN service has done. */
const isUnanswered = (error: unknown): boolean =>
  isUnansweredCoreError(error) ||
  (error instanceof CoreMethodException && error.code === 'service_refused')

export const runningProvider = provide(Running)
