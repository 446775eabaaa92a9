import type { Rule } from '../core/rule.ts'
import { provide } from '../state/provide.ts'
import { queryGlobalRules } from './rules-table.ts'
import { StoredList } from './stored-list.ts'

/** The rules of all profiles. */
export class GlobalRules extends StoredList<Rule> {
  protected override readonly query = queryGlobalRules()
}

export const globalRulesProvider = provide(GlobalRules, { keepAlive: false })
