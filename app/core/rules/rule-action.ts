import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** The type of a routing rule: which property of a connection it matches. */
export const RuleAction = oneOf([
  'DOMAIN',
  'DOMAIN_SUFFIX',
  'DOMAIN_KEYWORD',
  'DOMAIN_REGEX',
  'DOMAIN_WILDCARD',
  'GEOSITE',
  'IP_CIDR',
  'IP_CIDR6',
  'IP_SUFFIX',
  'IP_ASN',
  'GEOIP',
  'SRC_GEOIP',
  'SRC_IP_ASN',
  'SRC_IP_CIDR',
  'SRC_IP_SUFFIX',
  'DST_PORT',
  'SRC_PORT',
  'IN_PORT',
  'IN_TYPE',
  'IN_USER',
  'IN_NAME',
  'REMATCH_NAME',
  'PROCESS_PATH',
  'PROCESS_PATH_REGEX',
  'PROCESS_PATH_WILDCARD',
  'PROCESS_NAME',
  'PROCESS_NAME_REGEX',
  'PROCESS_NAME_WILDCARD',
  'UID',
  'NETWORK',
  'DSCP',
  'RULE_SET',
  'AND',
  'OR',
  'NOT',
  'SUB_RULE',
  'MATCH',
])
export type RuleAction = ValueOf<typeof RuleAction>

/** The rule type as written in the core's configuration. */
export const ruleKeyword = (action: RuleAction): string => action.replaceAll('_', '-')

/** Whether rules of this type accept the options "src" and "no-resolve". */
export const hasParams = memberOf('GEOIP', 'IP_ASN', 'IP_CIDR', 'IP_CIDR6', 'IP_SUFFIX', 'RULE_SET')

/** Whether the content of such a rule consists of rules. */
export const nestsRules = memberOf('AND', 'OR', 'NOT', 'SUB_RULE')

/** Whether the content of such a rule may contain commas. */
export const hasCommaPayload = memberOf(
  'AND',
  'OR',
  'NOT',
  'SUB_RULE',
  'DOMAIN_REGEX',
  'PROCESS_NAME_REGEX',
  'PROCESS_PATH_REGEX',
)

function memberOf(...actions: RuleAction[]): (action: RuleAction) => boolean {
  return (action) => actions.includes(action)
}
