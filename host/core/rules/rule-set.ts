import { isUtf8 } from 'node:buffer'
import { gunzipSync, gzipSync } from 'node:zlib'
import type { RuleSetBehavior, RuleSetFormat } from '../../../device/core-protocol.ts'
import { readYaml } from '../configuration/yaml.ts'
import { CoreFailure } from '../core-failure.ts'
import { parsePrefix } from './address.ts'
import { RuleTable } from './rule-table.ts'
import { type Condition, parseBareRule, unjudged } from './rules.ts'

/** The content of a rule set file: names, ranges of addresses, or whole rules. */
export interface RuleSetContent {
  behavior: RuleSetBehavior
  format: RuleSetFormat
  lines: string[]
}

/** Reads a rule set, and detects its format and its kind of entries. */
export function readRuleSet(content: Buffer): RuleSetContent {
  const packed = unpack(content)
  if (packed) return packed
  const text = readText(content)
  const format = /^payload:/m.test(text) ? 'yaml' : 'text'
  const behaviors = new Set<RuleSetBehavior>()
  const lines: string[] = []
  for (const written of format === 'yaml' ? readPayload(text) : splitLines(text)) {
    const line = written.replace(/\s#.*/, '').trim()
    const behavior = behaviorOf(line)
    if (!behavior) continue
    behaviors.add(behavior)
    lines.push(line)
  }
  const [behavior, ...others] = behaviors
  if (!behavior) throw new CoreFailure('rule_set_empty', 'The rule set has no usable entries.')
  if (others.length > 0)
    throw new CoreFailure('rule_set_mixed', 'The rule set mixes names and ranges of addresses.')
  return { behavior, format, lines }
}

function readText(content: Buffer): string {
  if (!isUtf8(content)) throw unreadable()
  return content.toString()
}

/** A few thousand bytes can unpack to millions of lines, which would stop all traffic while they are read. */
function splitLines(text: string): string[] {
  const lines = text.split('\n')
  if (lines.length > maxLines) throw unreadable()
  return lines
}

/** Several times the longest lists that are published. */
const maxLines = 2_000_000

const unreadable = () => new CoreFailure('rule_set_invalid', 'The rule set can’t be read.')

function readPayload(text: string): string[] {
  try {
    const document = readYaml(text) as { payload?: unknown } | null
    return Array.isArray(document?.payload) ? document.payload.map(String) : []
  } catch {
    throw unreadable()
  }
}

function behaviorOf(line: string): RuleSetBehavior | undefined {
  if (/^[A-Z][A-Z0-9-]+,/i.test(line)) return 'classical'
  if (parsePrefix(line)) return 'ipcidr'
  // Must not match the lines of an HTML page that a server sends in place of the rule set.
  if (/^(\+\.|\*\.|\.)?[\p{L}\p{N}_-][\p{L}\p{M}\p{N}_.*-]*$/u.test(line)) return 'domain'
}

/** Writes the compact format "mrs": a gzipped text whose first line names the behaviour. */
export function packRuleSet({ behavior, lines }: RuleSetContent): Buffer {
  return gzipSync([`${packedMark}${behavior}`, ...lines].join('\n'))
}

const packedMark = '# torvane rule set: '

function unpack(content: Buffer): RuleSetContent | undefined {
  if (content[0] !== 0x1f || content[1] !== 0x8b) return
  const [mark = '', ...lines] = splitLines(gunzip(content).toString())
  const behavior = mark.slice(packedMark.length)
  if (mark.startsWith(packedMark) && (behavior === 'domain' || behavior === 'ipcidr'))
    return { behavior, format: 'mrs', lines }
  throw unreadable()
}

function gunzip(content: Buffer): Buffer {
  try {
    return gunzipSync(content, { maxOutputLength: 32 * 1024 * 1024 })
  } catch {
    throw unreadable()
  }
}

export function tableOf({ behavior, lines }: RuleSetContent): RuleTable {
  return new RuleTable(lines.map((line) => readEntry(behavior, line)))
}

function readEntry(behavior: RuleSetBehavior, line: string): Condition {
  switch (behavior) {
    case 'domain': {
      const [, mark, name = ''] = /^(\+\.|\*\.|\.)?(.*)$/.exec(line.toLowerCase()) ?? []
      return {
        kind: 'name',
        name,
        withSelf: mark === undefined || mark === '+.',
        withSubdomains: mark !== undefined,
      }
    }
    case 'ipcidr': {
      const prefix = parsePrefix(line)
      return prefix ? { kind: 'prefix', prefix, needsAddress: true } : unjudged
    }
    case 'classical':
      try {
        return parseBareRule(line, noRuleSets)
      } catch (error) {
        // An invalid line of a downloaded list is ignored.
        if (error instanceof CoreFailure) return unjudged
        throw error
      }
  }
}

const noRuleSets = new Map<string, never>()
