import type { ExternalProvider } from '../core/reports/external-provider.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreHandlerProvider } from '../state/core.ts'

/** The core's external providers: proxies and rules that it loads from separate files. */
export class Providers extends Notifier<readonly ExternalProvider[]> {
  protected override build(): readonly ExternalProvider[] {
    return []
  }

  async syncProviders(): Promise<void> {
    this.state = await this.read(coreHandlerProvider).getExternalProviders()
  }
}

export const providersProvider = provide(Providers)
