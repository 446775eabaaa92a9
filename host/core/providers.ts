import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { ProviderState } from '../../device/core-protocol.ts'
import { isMissing } from '../failures.ts'
import { AllowedPaths } from '../storage/allowed-paths.ts'
import { replaceFile } from '../storage/replace-file.ts'
import {
  type Filter,
  type ProviderDefinition,
  type ProxyDefinition,
  readFilter,
  readProxy,
} from './configuration/configuration.ts'
import { Section } from './configuration/section.ts'
import { convertShareLinks } from './configuration/share-links.ts'
import { readYaml } from './configuration/yaml.ts'
import { CoreFailure, rejected } from './core-failure.ts'
import { readRuleSet, tableOf } from './rules/rule-set.ts'
import type { RuleTable } from './rules/rule-table.ts'
import type { RuleSet, Target, Verdict } from './rules/rules.ts'
import { uptimeMs } from './uptime.ts'

export type Download = (url: string) => Promise<Buffer>

/** Where the files of a configuration's providers may lie. */
export interface ProviderFolders {
  /** The profile's own folder, for downloads. No profile can access another one's files. */
  own: string
  /** Folders with files that the app prepared. */
  prepared: readonly string[]
}

/** A list of proxies or rules beside the configuration, which may be downloaded. */
export abstract class Provider {
  readonly kind: ProviderDefinition['kind']
  readonly name: string
  count = 0
  readonly #url: string
  readonly #file: string
  /** Content that stands in the configuration itself. */
  readonly #inline: Buffer | undefined
  /** Seconds between two downloads. */
  readonly #interval: number
  #updated = 0
  /** When the next download is due, on the clock of `uptimeMs`. */
  #due = Infinity

  constructor({ kind, name, options }: ProviderDefinition, folders: ProviderFolders) {
    this.kind = kind
    this.name = name
    const type = options.text('type')
    this.#url = type === 'http' ? options.text('url') : ''
    const { key, folder } = contents[kind]
    if (type === 'inline')
      this.#inline = Buffer.from(`${key}: ${JSON.stringify(options.values['payload'] ?? [])}`)
    this.#interval = options.number('interval', 0) || Infinity
    if (this.#url) this.#due = -Infinity
    const ownName = createHash('sha256').update(this.#url).digest('hex')
    const path = options.text('path', type === 'file' ? undefined : join(folder, ownName))
    const paths = new AllowedPaths([folders.own, ...(this.#url ? [] : folders.prepared)])
    try {
      this.#file = paths.find(resolve(folders.own, path))
    } catch {
      throw rejected(`The provider "${name}" names a file that is not its own.`)
    }
  }

  /** Parses the content, uses it from now on, and returns the number of its entries. */
  protected abstract use(content: Buffer): number

  isDue(now: number): boolean {
    return now >= this.#due
  }

  /** Reads the stored file, or the content in the configuration. */
  async load(): Promise<void> {
    if (this.#inline) {
      this.count = this.use(this.#inline)
      return
    }
    try {
      const { mtimeMs } = await stat(this.#file)
      this.count = this.use(await readFile(this.#file))
      this.#updated = mtimeMs
      // A file from the future was written while the clock was wrong, and may be of any age.
      const age = new Date().getTime() - mtimeMs
      if (this.#url && age >= 0) this.#due = uptimeMs() + this.#interval * 1000 - age
    } catch (error) {
      if (!this.#url || !isMissing(error)) throw error
    }
  }

  async update(download: Download): Promise<void> {
    if (!this.#url) return await this.load()
    this.#due = uptimeMs() + retryDelayMs
    const content = await download(this.#url)
    this.count = this.use(content)
    await replaceFile(this.#file, content)
    this.#updated = new Date().getTime()
    this.#due = uptimeMs() + this.#interval * 1000
  }

  get state(): ProviderState {
    const updated = this.#updated ? new Date(this.#updated).toISOString() : undefined
    return { name: this.name, type: this.kind, count: this.count, 'update-at': updated }
  }
}

/** For each kind of provider, the key of the entries in its files, and the folder of the downloaded ones. */
const contents = {
  proxy: { key: 'proxies', folder: 'proxies' },
  rule: { key: 'payload', folder: 'rules' },
}

const retryDelayMs = 60_000

export class RuleProvider extends Provider implements RuleSet {
  #table: RuleTable | undefined

  get isThere(): boolean {
    return this.#table !== undefined
  }

  get needsAddress(): boolean {
    return this.#table?.needsAddress ?? false
  }

  judge(target: Target): Verdict {
    return this.#table?.judge(target)
  }

  protected use(content: Buffer): number {
    const set = readRuleSet(content)
    this.#table = tableOf(set)
    return set.lines.length
  }
}

class ProxyProvider extends Provider {
  proxies: ProxyDefinition[] = []
  readonly #pick: Filter
  readonly #override: Section

  constructor(definition: ProviderDefinition, folders: ProviderFolders) {
    super(definition, folders)
    this.#pick = readFilter(definition.options)
    this.#override = definition.options.section('override')
  }

  protected use(content: Buffer): number {
    const { 'additional-prefix': _, 'additional-suffix': __, ...others } = this.#override.values
    const prefix = this.#override.text('additional-prefix', '')
    const suffix = this.#override.text('additional-suffix', '')
    const proxies = readProxies(content).map((proxy) => readProxy(proxy, this.name))
    this.proxies = this.#pick(proxies).map(({ name, options }) => {
      const values = { ...options.values, ...others, name: `${prefix}${name}${suffix}` }
      return readProxy(new Section(options.title, values), this.name)
    })
    return this.proxies.length
  }
}

function readProxies(content: Buffer): Section[] {
  const links = convertShareLinks(content.toString())
  if (links.length > 0) return links.map((link, index) => new Section(`link ${index + 1}`, link))
  return new Section('The provider', readYaml(content.toString()) ?? {}).sections('proxies')
}

/** All providers of a configuration. */
export class Providers {
  readonly rules = new Map<string, RuleProvider>()
  readonly proxies = new Map<string, ProxyProvider>()

  constructor(definitions: readonly ProviderDefinition[], folders: ProviderFolders) {
    for (const definition of definitions) {
      const { name } = definition
      if (definition.kind === 'rule') this.rules.set(name, new RuleProvider(definition, folders))
      else this.proxies.set(name, new ProxyProvider(definition, folders))
    }
  }

  get all(): Provider[] {
    return [...this.rules.values(), ...this.proxies.values()]
  }

  /** Proxies and rule sets may share a name. */
  find(name: string): Provider[] {
    const found = this.all.filter((provider) => provider.name === name)
    if (found.length > 0) return found
    throw new CoreFailure('invalid_call', `There is no provider "${name}".`)
  }
}
