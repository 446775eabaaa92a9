import { snowflake } from '../../common/ids/snowflake.ts'
import { bigint, boolean, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { hasCommaPayload, hasParams, nestsRules, RuleAction, ruleKeyword } from './rule-action.ts'

/** One routing rule. */
export const Rule = record({
  id: bigint,
  /** Null for a global rule, which applies to all profiles. */
  profileId: bigint.orNull,
  ruleAction: RuleAction,
  content: string.orNull,
  ruleTarget: string.orNull,
  ruleProvider: string.orNull,
  subRule: string.orNull,
  noResolve: boolean.or(false),
  src: boolean.or(false),
  /** A fractional index key. */
  order: string.orNull,
})
export interface Rule extends ValueOf<typeof Rule> {}

/** Reads a rule of the core's configuration: "DOMAIN-SUFFIX,example.com,PROXY". Never fails. */
export function parseRule(line: string, id: bigint = snowflake.id): Rule {
  const [keyword = '', ...fields] = line.split(',').map((field) => field.trim())
  const ruleAction = actions.get(keyword.toUpperCase()) ?? 'DOMAIN'
  const [content, target, ...options] = arrange(ruleAction, fields)
  return {
    ...Rule.defaults,
    id,
    ruleAction,
    [ruleAction === 'RULE_SET' ? 'ruleProvider' : 'content']: content || null,
    [ruleAction === 'SUB_RULE' ? 'subRule' : 'ruleTarget']: line.trim() ? target || null : 'DIRECT',
    noResolve: options.includes('no-resolve'),
    src: options.includes('src'),
  }
}

const actions = new Map(RuleAction.names.map((action) => [ruleKeyword(action), action]))

/** Splits the fields after a rule's keyword into content, target and options. */
function arrange(action: RuleAction, fields: readonly string[]): readonly string[] {
  if (action === 'MATCH') return ['', ...fields]
  return hasCommaPayload(action) ? [fields.slice(0, -1).join(), ...fields.slice(-1)] : fields
}

/** Writes the rule as the core's configuration has it. */
export function ruleLine(rule: Rule): string {
  const { ruleAction, content, ruleProvider, ruleTarget, subRule, src, noResolve } = rule
  return [
    ruleKeyword(ruleAction),
    ruleAction === 'RULE_SET' ? ruleProvider : content,
    ruleAction === 'SUB_RULE' ? subRule : ruleTarget,
    hasParams(ruleAction) && src && 'src',
    hasParams(ruleAction) && noResolve && 'no-resolve',
  ]
    .filter(Boolean)
    .join()
}

/** The target of the last MATCH rule; null without one. */
export function lastMatchTarget(lines: readonly string[]): string | null {
  for (const line of lines.toReversed()) {
    const { ruleAction, ruleTarget } = parseRule(line, 0n)
    if (ruleAction === 'MATCH' && ruleTarget) return ruleTarget
  }
  return null
}

/** Names of the rule sets that the rule refers to, also inside its content. */
export function ruleSets({ ruleAction, ruleProvider, content }: Rule): string[] {
  if (ruleAction === 'RULE_SET') return ruleProvider === null ? [] : [ruleProvider]
  return nestsRules(ruleAction) ? (content?.match(nestedRuleSets) ?? []) : []
}

/** The rule with renamed references to rule sets, by a map from old to new names. */
export function renamedRuleSets(rule: Rule, names: ReadonlyMap<string, string>): Rule {
  const rename = (name: string) => names.get(name) ?? name
  const { ruleAction, ruleProvider, content } = rule
  if (ruleAction === 'RULE_SET') {
    return { ...rule, ruleProvider: ruleProvider && rename(ruleProvider) }
  }
  if (!nestsRules(ruleAction) || content === null) return rule
  return { ...rule, content: content.replace(nestedRuleSets, rename) }
}

/** The names in "(RULE-SET,name)" and "(RULE-SET,name,no-resolve)". A name may hold brackets in pairs. */
const nestedRuleSets = /(?<=\(\s*RULE-SET\s*,\s*)(?=\S)(?:[^,()]|\([^,()]*\))+?(?=\s*[,)])/gi
