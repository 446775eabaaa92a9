/*
 * Provides the rules that belong to no profile as a stored list, sorted by their order key with
 * those lacking one last.
 */
import type { Rule } from '../../core/rules/rule.ts'
import { provide } from '../../state/container/provide.ts'
import { StoredList } from '../stored/stored-list.ts'
import { queryGlobalRules } from './rules-table.ts'

/** The global rules, which apply to all profiles. */
export class GlobalRules extends StoredList<Rule> {
  protected override readonly query = queryGlobalRules()
}

export const globalRulesProvider = provide(GlobalRules, { keepAlive: false })
