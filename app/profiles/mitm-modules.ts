import { provide } from '../state/provide.ts'
import type { MitmModule } from './mitm-module.ts'
import { queryMitmModules } from './mitm-modules-table.ts'
import { StoredList } from './stored-list.ts'

/** The person's modules. */
export class MitmModules extends StoredList<MitmModule> {
  protected override readonly query = queryMitmModules()
}

export const mitmModulesProvider = provide(MitmModules, { keepAlive: false })
