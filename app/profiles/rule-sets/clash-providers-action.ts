import { logFailure } from '../../common/log/log.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { coreFailureLogLevel } from '../../core/bridge/method-exception.ts'
import type { CompiledRuleSet } from '../../core/bridge/method-params.ts'
import { ruleSetsOfOverrides } from '../../core/configuration/overrides-references.ts'
import { ruleSets } from '../../core/rules/rule.ts'
import { connectionControlProvider } from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { currentProfileProvider } from '../current-profile.ts'
import { queryProxyGroups } from '../custom/proxy-groups-table.ts'
import { queryProfileRules } from '../rules/rules-table.ts'
import { renewStored } from '../stored/renew-stored.ts'
import {
  type ClashProvider,
  compiledPath,
  corePath,
  fileName,
  isCompiled,
  isRemote,
  type ProviderKind,
  path,
} from './clash-provider.ts'
import { clashProvidersProvider } from './clash-providers.ts'
import { putFindings } from './clash-providers-table.ts'

/** Compiles rule sets for the core, which then reloads those in use. */
export class ClashProvidersAction extends Notifier<void> {
  protected override build(): void {}

  /** Compiles the rule set if its file for the core is missing. If that fails, the record stays unchanged. */
  async prepare(provider: ClashProvider): Promise<ClashProvider> {
    const { files } = this.read(deviceProvider)
    const appPath = this.read(appPathProvider)
    try {
      if (await files.stat(corePath(provider, appPath))) return provider
      const isCached = await files.stat(path(provider, appPath))
      const found = await this.#compile(provider, isCached ? '' : provider.url)
      const compiled = { ...provider, ...found }
      if (!sameContent(compiled, provider)) await putFindings(this.read(databaseProvider), compiled)
      return compiled
    } catch (error) {
      logFailure(`prepare rule set ${provider.label}`, error)
      return provider
    }
  }

  /** Stores a rule set, downloads it if it has a URL, and returns the stored record. */
  async putProvider(provider: ClashProvider, previous: ClashProvider): Promise<ClashProvider> {
    const download = async () => (isRemote(provider) ? this.#compile(provider, provider.url) : {})
    const { renewed, stored } = await renewStored(
      provider,
      clashProvidersProvider,
      download,
      this.ready,
    )
    if (!renewed) {
      if (stored?.url !== provider.url) await this.#clearCache(provider)
      return stored ?? provider
    }
    this.notifier(clashProvidersProvider).put(renewed)
    if (previous.url !== renewed.url) await this.#clearCache(previous)
    if (isRemote(renewed) && sameContent(renewed, stored)) await this.#reloadIfReferenced(renewed)
    else {
      const names = new Set([renewed.label, previous.label])
      await this.applyIfReferenced('rule', names, isRemote(renewed))
    }
    return renewed
  }

  /** Applies the current profile again if it refers to a provider with one of these names. */
  async applyIfReferenced(
    kind: ProviderKind,
    names: ReadonlySet<string>,
    force: boolean,
  ): Promise<void> {
    if (await this.#isReferenced(kind, names)) {
      this.read(connectionControlProvider).applyProfileDebounce({ force })
    }
  }

  /** Only custom profiles refer to providers of the app. */
  async #isReferenced(kind: ProviderKind, names: ReadonlySet<string>): Promise<boolean> {
    const profile = this.read(currentProfileProvider)
    if (profile?.type !== 'custom') return false
    const database = this.read(databaseProvider)
    const isNamed = (references: Iterable<string>) =>
      [...references].some((name) => names.has(name))
    if (kind === 'proxy') {
      const groups = await database.get(queryProxyGroups(profile.id))
      return groups.some(({ use }) => isNamed(use ?? []))
    }
    if (isNamed(ruleSetsOfOverrides(profile.overrides))) return true
    const rules = await database.get(queryProfileRules(profile.id))
    return rules.some((rule) => isNamed(ruleSets(rule)))
  }

  /** Lets the core read the changed file again, which needs no new configuration. */
  async #reloadIfReferenced({ label }: ClashProvider): Promise<void> {
    if (!(await this.#isReferenced('rule', new Set([label])))) return
    try {
      await this.read(coreHandlerProvider).updateExternalProvider(label)
    } catch (error) {
      logFailure(`reload ${label} failed`, error, coreFailureLogLevel(error))
      this.read(connectionControlProvider).applyProfileDebounce({ force: true })
    }
  }

  /** Lets the core compile the file, after downloading it if there is a URL. Returns its format. */
  async #compile(provider: ClashProvider, url: string): Promise<CompiledRuleSet> {
    const { files } = this.read(deviceProvider)
    const appPath = this.read(appPathProvider)
    await files.makeDirectory(appPath.ruleProviderCacheDirPath)
    const found = await this.read(coreHandlerProvider).compileRuleSet(fileName(provider), url)
    // The core would go on using the compiled file of the former content.
    if (!isCompiled(found)) await files.remove(compiledPath(provider, appPath))
    return found
  }

  async #clearCache(provider: ClashProvider): Promise<void> {
    const { files } = this.read(deviceProvider)
    const appPath = this.read(appPathProvider)
    await files.remove(path(provider, appPath))
    await files.remove(compiledPath(provider, appPath))
  }
}

export const clashProvidersActionProvider = provide(ClashProvidersAction)
