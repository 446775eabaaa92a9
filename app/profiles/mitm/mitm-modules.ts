import { provide } from '../../state/container/provide.ts'
import { StoredList } from '../stored/stored-list.ts'
import type { MitmModule } from './mitm-module.ts'
import { queryMitmModules } from './mitm-modules-table.ts'

/** The person's modules. */
export class MitmModules extends StoredList<MitmModule> {
  protected override readonly query = queryMitmModules()
}

export const mitmModulesProvider = provide(MitmModules, { keepAlive: false })
