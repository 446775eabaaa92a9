import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import type { ProfileBase } from '../../../device/core-protocol.ts'
import { isMissing } from '../../failures.ts'
import { CoreFailure, rejected } from '../core-failure.ts'
import { Outbounds } from '../outbounds.ts'
import { type Configuration, isMatch, readConfiguration } from './configuration.ts'
import { Section } from './section.ts'
import { readYaml } from './yaml.ts'

export type Document = Record<string, unknown>

/** Parses a YAML document; an empty text has no options. */
export function readDocument(text: string): Document {
  try {
    return { ...new Section('The configuration', readYaml(text) ?? {}).values }
  } catch (error) {
    if (error instanceof CoreFailure) throw error
    // The further lines of the message quote the text, passwords included.
    const [problem = ''] = (error as Error).message.split('\n')
    throw rejected(`The configuration can’t be read: ${problem.replace(/:$/, '.')}`)
  }
}

/** Reads a downloaded profile. Throws for anything else, such as an error page or a status message. */
export async function readProfile(path: string): Promise<{ document: Document; digest: string }> {
  const content = await readFile(path).catch((error) => {
    throw isMissing(error) ? rejected('The file of the profile is missing.') : error
  })
  const document = readDocument(content.toString())
  if (!['proxies', 'proxy-providers', 'proxy-groups', 'rules'].some((key) => key in document))
    throw rejected('This is no profile: it has neither proxies nor rules.')
  return { document, digest: createHash('sha256').update(content).digest('hex') }
}

/** Reads what the app needs to know of a profile to build its own part of the configuration. */
export async function readProfileBase(path: string): Promise<ProfileBase> {
  const { document, digest } = await readProfile(path)
  const configuration = readConfiguration(document)
  const { rules: _rules, ...config } = document
  const { proxies, groups, rules } = configuration
  return {
    config,
    digest,
    'match-rules': rules.filter(isMatch),
    'fallback-target': findFallback(configuration),
    'proxy-count': proxies.length,
    'group-count': groups.length,
    'rule-count': rules.length,
  }
}

/**
 * The group for traffic that no rule matches: the target of the profile's last rule, or else a group that has a line,
 * preferably a visible one in which the person can choose.
 */
function findFallback({ proxies, groups, rules, providers }: Configuration): string {
  const last = rules.find(isMatch)?.split(',')[1]?.trim()
  const named = groups.find(({ name }) => name === last)
  const outbounds = new Outbounds(proxies, groups)
  const hasProviders = providers.some(({ kind }) => kind === 'proxy')
  const holding = groups.filter(({ name }) => outbounds.holdsLine(name, hasProviders))
  const visible = holding.filter(({ hidden }) => !hidden)
  const chosen = visible.find(({ type }) => type === 'Selector') ?? visible[0] ?? holding[0]
  return (named ?? chosen)?.name ?? (groups.length > 0 ? 'REJECT' : '')
}
