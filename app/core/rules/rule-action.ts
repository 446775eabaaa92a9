import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** What a routing rule looks at. */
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

/** The word for it in a rule of the core's configuration. */
export const ruleKeyword = (action: RuleAction): string => action.replaceAll('_', '-')

/** Whether such a rule takes the trailing options "src" and "no-resolve". */
export const hasParams = memberOf('GEOIP', 'IP_ASN', 'IP_CIDR', 'IP_CIDR6', 'IP_SUFFIX', 'RULE_SET')

/** Whether its content holds rules. */
export const nestsRules = memberOf('AND', 'OR', 'NOT', 'SUB_RULE')

/** Whether its content may hold commas. */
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
