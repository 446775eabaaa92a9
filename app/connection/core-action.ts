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

/** Brings the proxy core up, and tells whether it is there. Whoever asks for it meanwhile shares that start. */
export class CoreAction extends Notifier<void> {
  readonly #starting = new SharedTask<void>()
  /** Whether the core has nothing of what an earlier page may have given it. */
  isNew = false

  protected override build(): void {}

  /** Never fails: a person sees the status, and reads why. */
  async startCore(): Promise<void> {
    const start = () => this.#bringUp(() => this.notifier(coreLibProvider).start())
    await this.notifier(taskRunnerProvider).safeRun(start)
  }

  /** Takes a new core in place of the old one. It knows nothing yet. */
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

  /** Shows the groups and providers that the core has now. */
  async showLines(): Promise<void> {
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      await this.notifier(proxiesActionProvider).updateGroups()
      await this.notifier(providersProvider).syncProviders()
    })
  }
}

export const coreActionProvider = provide(CoreAction)
