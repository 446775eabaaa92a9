import { hour, isDue } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import type { Query } from '../../database/sql.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { updatingKeysProvider } from '../../state/updating-keys.ts'
import { type IconSet, updatingKey as keyOfIconSet } from '../icon-sets/icon-set.ts'
import { iconSetsActionProvider } from '../icon-sets/icon-sets-action.ts'
import { queryIconSets } from '../icon-sets/icon-sets-table.ts'
import {
  type ClashProvider,
  fileInfo,
  isRemote,
  updatingKey as keyOfProvider,
} from '../rule-sets/clash-provider.ts'
import { clashProvidersActionProvider } from '../rule-sets/clash-providers-action.ts'
import { queryClashProviders } from '../rule-sets/clash-providers-table.ts'
import { updatingKey as keyOfScript, type Script } from '../scripts/script.ts'
import { scriptsActionProvider } from '../scripts/scripts-action.ts'
import { queryScripts } from '../scripts/scripts-table.ts'

/** Updates the icon sets, scripts and rule sets that were downloaded. */
export class ResourcesAction extends Notifier<void> {
  #isRunning = false

  protected override build(): void {}

  /** Updates all outdated resources, one after another. Failures are only logged. */
  async autoUpdate(): Promise<void> {
    const { geoAutoUpdate, geoUpdateInterval } = this.read(patchClashConfigProvider)
    if (!geoAutoUpdate || this.#isRunning) return
    this.#isRunning = true
    try {
      await this.#updateAll(geoUpdateInterval * hour)
    } finally {
      this.#isRunning = false
    }
  }

  async #updateAll(interval: number): Promise<void> {
    for await (const iconSet of this.#each(queryIconSets())) {
      if (!iconSet.url || !isDue(iconSet.lastUpdateTime, interval)) continue
      await tryUpdate(iconSet.name, () => this.updateIconSet(iconSet))
    }
    for await (const script of this.#each(queryScripts())) {
      if (!script.url || !isDue(script.lastUpdateTime, interval)) continue
      await tryUpdate(script.label, () => this.updateScript(script))
    }
    for await (const provider of this.#each(queryClashProviders())) {
      if (this.read(coreStatusProvider) !== 'connected') return
      if (!isRemote(provider) || !isDue(await this.#lastDownload(provider), interval)) continue
      await tryUpdate(provider.label, () => this.updateRuleProvider(provider))
    }
  }

  /** Reads each record right before its turn, since the updates before it may take long. */
  async *#each<T extends { readonly id: bigint }>(query: Query<T>): AsyncGenerator<T> {
    const database = this.read(databaseProvider)
    for (const { id } of await database.get(query)) {
      const record = (await database.get(query)).find((one) => one.id === id)
      if (record) yield record
    }
  }

  async #lastDownload(provider: ClashProvider): Promise<Date | null> {
    const { files } = this.read(deviceProvider)
    const cached = await fileInfo(provider, this.read(appPathProvider), files)
    return cached && cached.lastModified
  }

  updateIconSet(iconSet: IconSet): Promise<void> {
    const update = () => this.notifier(iconSetsActionProvider).sync(iconSet)
    return this.#track(keyOfIconSet(iconSet), update)
  }

  updateScript(script: Script): Promise<void> {
    const update = () => this.notifier(scriptsActionProvider).updateScript(script)
    return this.#track(keyOfScript(script), update)
  }

  updateRuleProvider(provider: ClashProvider): Promise<void> {
    const update = () => this.notifier(clashProvidersActionProvider).putProvider(provider, provider)
    return this.#track(keyOfProvider(provider), update)
  }

  /** Shows that the resource is being renewed while the task runs. */
  async #track(key: string, task: () => Promise<unknown>): Promise<void> {
    const updatingKeys = this.notifier(updatingKeysProvider)
    const token = updatingKeys.start(key)
    try {
      await task()
    } finally {
      updatingKeys.stop(key, token)
    }
  }
}

async function tryUpdate(name: string, task: () => Promise<void>): Promise<void> {
  try {
    await task()
  } catch (error) {
    logFailure(`auto update ${name}`, error)
  }
}

export const resourcesActionProvider = provide(ResourcesAction)
