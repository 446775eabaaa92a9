import { SharedTask } from '../common/tasks/shared-task.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { proxiesActionProvider } from '../lines/proxies-action.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreControllerProvider, coreHandlerProvider } from '../state/core.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { versionProvider } from '../state/machine/facts.ts'
import { coreLibProvider } from './core-lib.ts'
import { providersProvider } from './providers.ts'

/** Starts the proxy core, and updates its status. Concurrent callers share one start. */
export class CoreAction extends Notifier<void> {
  readonly #starting = new SharedTask<void>()
  /** Whether this page has started the core, so that it has no configuration from before a page reload. */
  isNew = false

  protected override build(): void {}

  /** Starts the core. Never throws: a failure is shown, and `coreStatusProvider` has the status. */
  async startCore(): Promise<void> {
    const start = () => this.#bringUp(() => this.notifier(coreLibProvider).start())
    await this.notifier(taskRunnerProvider).safeRun(start)
  }

  /** Replaces the core by a new one, which has no configuration yet. */
  async restartCore(): Promise<void> {
    await this.#bringUp(() => this.notifier(coreLibProvider).restart())
  }

  #bringUp(step: () => Promise<unknown>): Promise<void> {
    return this.#starting.run(() => this.#start(step))
  }

  async #start(step: () => Promise<unknown>): Promise<void> {
    const status = this.notifier(coreStatusProvider)
    status.set('connecting')
    try {
      await step()
      const wasThere = await this.read(coreHandlerProvider).isInit()
      this.isNew = !wasThere
      if (!wasThere) await this.read(coreControllerProvider).init(this.read(versionProvider))
      status.set('connected')
      if (wasThere) await this.showLines()
    } catch (error) {
      status.set('disconnected')
      throw error
    }
  }

  /** Loads the core's current groups and providers. */
  async showLines(): Promise<void> {
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      await this.notifier(proxiesActionProvider).updateGroups()
      await this.notifier(providersProvider).syncProviders()
    })
  }
}

export const coreActionProvider = provide(CoreAction)
