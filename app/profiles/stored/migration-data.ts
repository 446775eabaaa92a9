import type { JsonObject } from '../../common/records/json.ts'
import type { ProxyGroup } from '../../core/custom/proxy-group.ts'
import type { Rule } from '../../core/rules/rule.ts'
import type { Profile } from '../profile.ts'
import type { ClashProvider } from '../rule-sets/clash-provider.ts'
import type { DisabledRule } from '../rules/disabled-rule.ts'
import type { Script } from '../scripts/script.ts'

/** The data of an old settings document, for a single transaction. */
export interface MigrationData {
  /** The remaining settings, in the present format. */
  readonly configMap: JsonObject
  readonly rules: readonly Rule[]
  readonly scripts: readonly Script[]
  readonly profiles: readonly Profile[]
  readonly disabledRules: readonly DisabledRule[]
  readonly proxyGroups: readonly ProxyGroup[]
  readonly clashProviders: readonly ClashProvider[]
}
