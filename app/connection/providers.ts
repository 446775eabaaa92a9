import type { ExternalProvider } from '../core/external-provider.ts'
import { coreHandlerProvider } from '../state/core.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'

/** The parts of the configuration that the core keeps in files of their own. */
export class Providers extends Notifier<readonly ExternalProvider[]> {
  protected override build(): readonly ExternalProvider[] {
    return []
  }

  async syncProviders(): Promise<void> {
    this.state = await this.read(coreHandlerProvider).getExternalProviders()
  }
}

export const providersProvider = provide(Providers)
