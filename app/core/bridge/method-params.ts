import {
  anyObject,
  boolean,
  integer,
  listOf,
  mapOf,
  oneOf,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

// Parameters and results of the core's methods.

export const InitParams = record({ homeDir: string, version: string }, { keys: kebabCase })
export interface InitParams extends ValueOf<typeof InitParams> {}

export const ChangeProxyParams = record(
  { groupName: string, proxyName: string },
  { keys: kebabCase },
)
export interface ChangeProxyParams extends ValueOf<typeof ChangeProxyParams> {}

export const ChangeProxyResult = record({
  /** Why the selection failed; empty when it succeeded. */
  message: string.or(''),
  changed: boolean.or(false),
})
export interface ChangeProxyResult extends ValueOf<typeof ChangeProxyResult> {}

export const TestDelayParams = record(
  {
    proxyName: string,
    testUrl: string,
    /** In milliseconds. */
    timeout: integer,
  },
  { keys: kebabCase },
)
export interface TestDelayParams extends ValueOf<typeof TestDelayParams> {}

/** What the entries of a rule set are: names, address ranges, or whole rules. */
export const RuleProviderBehavior = oneOf(['domain', 'ipcidr', 'classical'])
export type RuleProviderBehavior = ValueOf<typeof RuleProviderBehavior>

/** How the file of a rule set is written; "mrs" is the core's own compact form. */
export const RuleProviderFormat = oneOf(['yaml', 'text', 'mrs'])
export type RuleProviderFormat = ValueOf<typeof RuleProviderFormat>

export const CompiledRuleSet = record({
  behavior: RuleProviderBehavior,
  format: RuleProviderFormat,
})
export interface CompiledRuleSet extends ValueOf<typeof CompiledRuleSet> {}

export const ProxiesData = record({
  /** Proxies and groups by name. */
  proxies: mapOf(anyObject),
  /** The names of all proxies and groups, in the core's order. */
  all: listOf(string),
})
export interface ProxiesData extends ValueOf<typeof ProxiesData> {}
