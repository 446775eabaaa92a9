import { MessageException } from '../common/exceptions.ts'
import { CoreMethodException, isUnansweredCoreError } from '../core/bridge/method-exception.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreHandlerProvider, serviceProvider } from '../state/core.ts'
import { sharedStateProvider } from './shared-state.ts'

/** The result of starting or stopping the core. "coalesced" means that there was nothing to do. */
export type CoreLifecycleOutcome = 'applied' | 'coalesced' | 'superseded'
export interface CoreLifecycleResult {
  readonly outcome: CoreLifecycleOutcome
}

/** Starts and stops the core and the VPN service, and opens and closes the connection. */
export class CoreLib extends Notifier<void> {
  #isConnected = false
  #closing: Promise<unknown> | undefined

  protected override build(): void {}

  async start(): Promise<CoreLifecycleResult> {
    if (this.#closing) throw new MessageException('Core lifecycle is closed')
    if (this.#isConnected) return { outcome: 'coalesced' }
    const service = this.read(serviceProvider)
    const failure = await service.init()
    if (failure) throw new MessageException(failure)
    try {
      await service.syncState(this.read(sharedStateProvider))
    } catch (error) {
      await service.shutdown()
      throw error
    }
    this.#isConnected = true
    return { outcome: 'applied' }
  }

  async restart(): Promise<CoreLifecycleResult> {
    // After a core that has ended by itself, the service still counts the connection as started.
    if (this.#isConnected && !(await this.read(serviceProvider).shutdown())) {
      throw new MessageException('Android Core service shutdown failed')
    }
    this.noteEnd()
    return await this.start()
  }

  /** Notes that the core has ended, so that the next `start` starts it again. */
  noteEnd(): void {
    this.#isConnected = false
  }

  /** Shuts the core down for good. Repeated calls share one shutdown. */
  async close(): Promise<void> {
    this.#closing ??= this.read(serviceProvider).shutdown()
    await this.#closing
  }

  /** Opens the core's port, and then the connection. */
  async startListener(): Promise<void> {
    const core = this.read(coreHandlerProvider)
    await core.startListener().catch(passUnanswered)
    try {
      if (await this.read(serviceProvider).start()) return
      throw new CoreMethodException('service_refused', 'The Android service did not start')
    } catch (error) {
      // Closes the port, which would otherwise carry traffic although the app shows no connection.
      await core.stopListener().catch(passUnanswered)
      throw error
    }
  }

  /** Opens a running connection again, with the latest options. It goes on, even if the page closes meanwhile. */
  async restartListener(): Promise<void> {
    await this.read(coreHandlerProvider).stopListener().catch(passUnanswered)
    await this.startListener()
  }

  async stopListener(): Promise<void> {
    const hasStopped = await this.read(serviceProvider).stop()
    await this.read(coreHandlerProvider).stopListener().catch(passUnanswered)
    if (hasStopped) return
    throw new CoreMethodException('service_refused', 'The Android service did not stop')
  }
}

export const coreLibProvider = provide(CoreLib)

/** Ignores a core that doesn't answer, because the VPN service decides whether there is a connection. */
function passUnanswered(error: unknown): void {
  if (!isUnansweredCoreError(error)) throw error
}
