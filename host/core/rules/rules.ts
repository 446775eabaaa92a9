import { rejected } from '../core-failure.ts'
import { runWithTimeout } from '../run-with-timeout.ts'
import { type Address, type Prefix, PrefixIndex, parsePrefix } from './address.ts'
import { countryOf } from './countries.ts'

/** The destination of a connection, as rules see it. */
export interface Target {
  /** The host name in lower case; undefined when the client asked for an IP address. */
  name?: string
  /** The address that the client asked for, or one that the name resolves to. */
  address?: Address
  port: number
}

export interface Rule {
  type: string
  payload: string
  /** The proxy or group that takes what the rule matches. */
  outbound: string
  condition: Condition
}

/**
 * Names and prefixes are told apart from other conditions because they can be indexed. `needsAddress` says that a
 * name has to be looked up before the condition can be judged.
 */
export type Condition =
  | { kind: 'name'; name: string; withSelf: boolean; withSubdomains: boolean }
  | { kind: 'prefix'; prefix: Prefix; needsAddress: boolean }
  | OtherCondition

export interface OtherCondition {
  kind: 'other'
  judge: (target: Target) => Verdict
  needsAddress: boolean
}

/** Undefined when the core can't tell. Such a condition doesn't match, and neither does its opposite. */
export type Verdict = boolean | undefined

/** What a RULE-SET condition refers to; it may be loaded later, or again. */
export interface RuleSet {
  /** Whether a name has to be looked up before it can be judged. */
  readonly needsAddress: boolean
  judge(target: Target): Verdict
}

/** Reads "DOMAIN-SUFFIX,example.com,PROXY". */
export function parseRule(line: string, ruleSets: ReadonlyMap<string, RuleSet>): Rule {
  const { type, fields, options } = splitRule(line)
  const outbound = fields.pop()
  if (!outbound) throw rejected(`The rule "${line}" names no proxy.`)
  const payload = fields.join(',')
  return { type, payload, outbound, condition: parseCondition(type, payload, options, ruleSets) }
}

/** Reads a rule without a target, as it stands in a rule set or inside another rule. */
export function parseBareRule(line: string, ruleSets: ReadonlyMap<string, RuleSet>): Condition {
  const { type, fields, options } = splitRule(line)
  return parseCondition(type, fields.join(','), options, ruleSets)
}

function splitRule(line: string): { type: string; fields: string[]; options: Set<string> } {
  const [type = '', ...fields] = line.split(',').map((field) => field.trim())
  const options = new Set<string>()
  while (fields.at(-1) === 'no-resolve' || fields.at(-1) === 'src') options.add(fields.pop() ?? '')
  return { type: type.toUpperCase(), fields, options }
}

function parseCondition(
  type: string,
  payload: string,
  options: ReadonlySet<string>,
  ruleSets: ReadonlyMap<string, RuleSet>,
): Condition {
  if (options.has('src')) return unjudged
  const needsAddress = !options.has('no-resolve')
  const name = payload.toLowerCase()
  switch (type) {
    case 'MATCH':
      return { kind: 'other', judge: () => true, needsAddress: false }
    case 'DOMAIN':
      return { kind: 'name', name, withSelf: true, withSubdomains: false }
    case 'DOMAIN-SUFFIX':
      return { kind: 'name', name: name.replace(/^\./, ''), withSelf: true, withSubdomains: true }
    case 'DOMAIN-KEYWORD':
      return onName((target) => target.includes(name))
    case 'DOMAIN-REGEX': {
      const pattern = parsePattern(`(?i)${payload}`)
      const test = (target: string) => pattern.test(target)
      const isQuick = !mayBacktrack.test(payload)
      return onName(isQuick ? test : (target) => runWithTimeout(matchTimeoutMs, () => test(target)))
    }
    case 'GEOSITE':
      return isLocalPlace(name) ? onName(isLocalName) : unjudged
    case 'IP-CIDR':
    case 'IP-CIDR6': {
      const prefix = parsePrefix(payload)
      if (!prefix) throw rejected(`"${payload}" is no range of addresses.`)
      return { kind: 'prefix', prefix, needsAddress }
    }
    case 'GEOIP':
      if (isLocalPlace(name))
        return onAddress((address) => localAddresses.has(address), needsAddress)
      return name.length === 2
        ? onAddress((address) => countryOf(address) === name, needsAddress)
        : unjudged
    case 'DST-PORT': {
      const ranges = parsePorts(payload)
      const judge = ({ port }: Target) =>
        ranges.some(([first, last]) => port >= first && port <= last)
      return { kind: 'other', judge, needsAddress: false }
    }
    case 'NETWORK':
      return { kind: 'other', judge: () => name === 'tcp', needsAddress: false }
    case 'RULE-SET': {
      const set = ruleSets.get(payload)
      if (!set) throw rejected(`There is no rule set "${payload}".`)
      return {
        kind: 'other',
        judge: (target) =>
          set.judge(needsAddress || !target.name ? target : { ...target, address: undefined }),
        get needsAddress() {
          return needsAddress && set.needsAddress
        },
      }
    }
    case 'AND':
    case 'OR':
    case 'NOT': {
      const parts = splitNested(payload).map((line) => parseBareRule(line, ruleSets))
      if (parts.length === 0 || (type === 'NOT' && parts.length > 1))
        throw rejected(`"${type},${payload}" has not the right number of conditions.`)
      return {
        kind: 'other',
        judge: (target) => combine(type, parts, target),
        get needsAddress() {
          return parts.some((part) => part.kind !== 'name' && part.needsAddress)
        },
      }
    }
  }
  if (notJudged.has(type)) return unjudged
  throw rejected(`There is no rule type "${type}".`)
}

/** Rule types that this core accepts but never matches, such as those about processes, users and address owners. */
const notJudged = new Set(
  `DOMAIN-WILDCARD IP-SUFFIX IP-ASN SRC-GEOIP SRC-IP-ASN SRC-IP-CIDR SRC-IP-SUFFIX SRC-PORT IN-PORT IN-TYPE
  IN-USER IN-NAME REMATCH-NAME PROCESS-PATH PROCESS-PATH-REGEX PROCESS-PATH-WILDCARD PROCESS-NAME
  PROCESS-NAME-REGEX PROCESS-NAME-WILDCARD UID DSCP SUB-RULE`.split(/\s+/),
)

export const unjudged: Condition = { kind: 'other', judge: () => undefined, needsAddress: false }

function onName(test: (name: string) => boolean): Condition {
  return {
    kind: 'other',
    judge: ({ name }) => name !== undefined && test(name),
    needsAddress: false,
  }
}

function onAddress(test: (address: Address) => boolean, needsAddress: boolean): Condition {
  return { kind: 'other', judge: judgeAddress(test, needsAddress), needsAddress }
}

/** Tests an address. For a rule with "no-resolve", the one that a name resolves to doesn't count. */
function judgeAddress(test: (address: Address) => boolean, needsAddress: boolean) {
  return ({ name, address }: Target): Verdict =>
    address && (needsAddress || !name) ? test(address) : undefined
}

function judge(condition: Condition, target: Target): Verdict {
  switch (condition.kind) {
    case 'name': {
      const { name, withSelf, withSubdomains } = condition
      if (target.name === undefined) return false
      return (
        (withSelf && target.name === name) || (withSubdomains && target.name.endsWith(`.${name}`))
      )
    }
    case 'prefix': {
      const { bits, length, value } = condition.prefix
      const ignored = BigInt(bits - length)
      const holds = (address: Address) =>
        address.bits === bits && address.value >> ignored === value >> ignored
      return judgeAddress(holds, condition.needsAddress)(target)
    }
    case 'other':
      return condition.judge(target)
  }
}

function combine(type: 'AND' | 'OR' | 'NOT', parts: readonly Condition[], target: Target): Verdict {
  const verdicts = parts.map((part) => judge(part, target))
  const decisive = type === 'OR'
  if (type !== 'NOT' && verdicts.includes(decisive)) return decisive
  if (verdicts.includes(undefined)) return undefined
  return type === 'NOT' ? !verdicts[0] : !decisive
}

/** Splits "((DOMAIN,a.com),(NETWORK,tcp))" into its conditions. */
function splitNested(payload: string): string[] {
  const parts: string[] = []
  let depth = 0
  let start = 0
  for (let at = 0; at < payload.length; at++) {
    if (payload[at] === '(' && ++depth === 2) start = at + 1
    if (payload[at] === ')' && --depth === 1) parts.push(payload.slice(start, at))
  }
  if (depth !== 0) throw rejected(`The brackets of "${payload}" don't match.`)
  return parts
}

function parsePorts(payload: string): [number, number][] {
  return payload.split('/').map((range) => {
    const [, first, last = first] = /^(\d{1,5})(?:-(\d{1,5}))?$/.exec(range.trim()) ?? []
    if (!first) throw rejected(`"${payload}" is no port.`)
    return [Number(first), Number(last)]
  })
}

/** Parses a regular expression of a profile, which begins with "(?i)" to ignore case. */
export function parsePattern(text: string): RegExp {
  const source = text.replace(/^(\(\?i\))+/, '')
  const flags = source === text ? '' : 'i'
  try {
    return new RegExp(source, `${flags}u`)
  } catch {
    // Escapes that mean nothing are common, and only allowed without "u".
  }
  try {
    return new RegExp(source, flags)
  } catch {
    throw rejected(`"${text}" is no expression that can be read.`)
  }
}

/**
 * Matches regular expressions that may backtrack catastrophically: those with several repetitions, or with one of a
 * whole group.
 */
const mayBacktrack = /[*+{].*[*+{]|\)[*+{]|(\?.*){4}/

const matchTimeoutMs = 100

const isLocalPlace = (name: string) => name === 'private' || name === 'lan'

const localNames = /(^|\.)(localhost|local|localdomain|lan|internal|home\.arpa)$/

/** Whether only this machine or its network can know the name: it has a local ending, or no dot at all. */
export const isLocalName = (name: string): boolean => !name.includes('.') || localNames.test(name)

const localAddresses = PrefixIndex.of(
  `0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.168.0.0/16
  224.0.0.0/4 255.255.255.255/32 ::/128 ::1/128 fc00::/7 fe80::/10 ff00::/8`.split(/\s+/),
)
