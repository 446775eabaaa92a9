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
import { vpnOptionsProvider } from './vpn-options.ts'
import { suspendProvider } from './wifi.ts'

/**
 * Starts and stops the connection: the core's port together with the VPN service. What somebody asks for shows at once,
 * and the latest request holds.
 */
class Running extends Notifier<void> {
  readonly #queue = new SerialTaskScheduler()
  #requests = 0

  protected override build(): void {
    this.read(trafficMeterProvider) // It sees by itself when there is something to read.
    this.listen(coreStatusProvider, (status) => {
      // What was open has ended with the core.
      if (status !== 'connected') this.notifier(runningVpnOptionsProvider).set(null)
    })
    this.listen(suspendProvider, () => debouncer.call('suspend', () => this.#syncSuspend()))
    this.onDispose(() => debouncer.cancel('suspend'))
  }

  /** Lets `connect` open the connection in its own time, and gives what that gives: whether it is on. */
  async start(connect: (open: () => Promise<void>) => Promise<boolean>): Promise<boolean> {
    const request = this.#ask(this.read(startTimeProvider) ?? Date.now())
    let isOn = false
    try {
      isOn = await connect(() => this.#carryOut(request))
      return isOn
    } finally {
      // What has come of it must not stay without anybody knowing.
      if (!isOn && request === this.#requests) await this.#giveUp()
    }
  }

  /** Takes a connection that an earlier page has opened as its own. It goes on with the options that this page shows. */
  async adopt(startTime: number): Promise<void> {
    await this.#carryOut(this.#ask(startTime))
  }

  /** Fails when the connection goes on, and when nobody knows. */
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

  /** Pauses the connection in a network where the person wants none, and goes on elsewhere. */
  async #syncSuspend(): Promise<void> {
    if (!this.read(isStartProvider)) return
    const follow = async () => {
      await this.#carryOut(this.#requests)
      return true
    }
    // Nobody must believe in a connection that didn't come back.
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

  /** When its turn has come. A request that was overtaken by then is left out. */
  #carryOut(request: number): Promise<void> {
    return this.#queue.run(async () => {
      if (request !== this.#requests || this.read(safeModeProvider)) return
      const options = this.read(vpnOptionsProvider)
      const listens = this.read(isStartProvider) && !this.read(suspendProvider)
      const running = this.notifier(runningVpnOptionsProvider)
      const core = this.notifier(coreLibProvider)
      try {
        await (listens ? core.startListener() : core.stopListener())
        running.set(listens ? options : null)
      } catch (error) {
        if (isUnanswered(error)) running.set(null)
        if (!isUnanswered(error) || request === this.#requests) throw error
      }
    })
  }
}

/** Nobody knows what the core or the service has done. */
const isUnanswered = (error: unknown): boolean =>
  isUnansweredCoreError(error) ||
  (error instanceof CoreMethodException && error.code === 'service_refused')

export const runningProvider = provide(Running)
