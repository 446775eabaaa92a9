import { MessageException } from '../common/exceptions.ts'
import { logFailure } from '../common/log/log.ts'
import { debouncer } from '../common/tasks/keyed-tasks.ts'
import { retry } from '../common/tasks/retry.ts'
import { coreFailureLogLevel } from '../core/bridge/method-exception.ts'
import { isBuiltInProxy } from '../core/groups/built-in-proxy.ts'
import { type Group, getCurrentSelectedName } from '../core/groups/group.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { lineKeysProvider } from '../profiles/account-answers.ts'
import { currentProfileProvider, selectedMapProvider } from '../profiles/current-profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { profilesActionProvider } from '../profiles/profiles-action.ts'
import { connectionControlProvider, isStartProvider } from '../state/connection.ts'
import { Notifier } from '../state/container/notifier.ts'
import { hold, provide } from '../state/container/provide.ts'
import { coreControllerProvider, coreHandlerProvider } from '../state/core.ts'
import {
  appSettingProvider,
  currentProfileIdProvider,
  patchClashConfigProvider,
} from '../state/settings.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { delayTestActionProvider } from './delays/delay-test-action.ts'
import { delayDataSourceProvider } from './delays/delays.ts'
import { effectiveProxiesSortProvider } from './delays/sorting.ts'
import { groupsProvider, simpleGroupsProvider } from './groups.ts'
import { platformProxyUsable } from './proxy-usable.ts'

/** Whether the core still has to select a chosen line, or to end the connections through the former one. */
export const isChoosingLineProvider = hold(false)

/** Loads the core's groups, and selects lines in them. */
export class ProxiesAction extends Notifier<void> {
  /** Counts the reloads of the groups, and knows the one whose answer is shown. */
  #reloads = 0
  #shownReload = 0
  /** The latest choice in each group, until the core has applied it. */
  readonly #choices = new Map<string, Choice>()

  protected override build(): void {
    // Groups and pending choices belong to the former profile, which has the choices stored.
    this.listen(currentProfileIdProvider, () => {
      this.#choices.clear()
      this.#tellOfChoices()
      this.notifier(groupsProvider).set([])
    })
    // Groups that choose by delay may use another line by now.
    this.listen(delayDataSourceProvider, () => this.updateGroupsDebounce())
    this.onDispose(() => {
      this.#choices.clear()
      debouncer.cancel('updateGroups')
    })
  }

  updateGroupsDebounce(): void {
    debouncer.call('updateGroups', () => this.updateGroups())
  }

  /** Loads the groups, and replaces selections that can't carry traffic. */
  async updateGroups(): Promise<void> {
    const profileId = this.read(currentProfileIdProvider)
    const reload = ++this.#reloads
    const groups = await this.#loadGroups()
    // A later reload may have been answered first.
    if (!groups || !this.#isIn(profileId) || reload < this.#shownReload) return
    this.#shownReload = reload
    this.notifier(groupsProvider).set(groups)
    const isShown = () => this.#isIn(profileId) && reload === this.#shownReload
    try {
      for (const group of groups) {
        await this.#repairSelection(group, groups, isShown)
        if (!isShown()) return
      }
      if (this.read(simpleGroupsProvider).length === 0) await this.#stopConnection()
      this.notifier(delayTestActionProvider).testNewLines()
    } catch (error) {
      logFailure('updateGroups failed', error, coreFailureLogLevel(error))
    }
  }

  /** Retries while there are no groups, as the core may still load them. Returns undefined when the core has failed. */
  #loadGroups(): Promise<readonly Group[] | undefined> {
    const load = async () => {
      try {
        return await this.read(coreControllerProvider).getProxiesGroups({
          sortType: this.read(effectiveProxiesSortProvider),
          delayMap: this.read(delayDataSourceProvider),
          defaultTestUrl: this.read(patchClashConfigProvider).testUrl,
          selectedMap: this.read(selectedMapProvider),
        })
      } catch (error) {
        logFailure('updateGroups error', error, coreFailureLogLevel(error))
        return undefined
      }
    }
    return retry(load, (groups) => !groups?.length)
  }

  /** Selects the shown line in the core, or a usable one in its place. Other types of groups select by themselves. */
  async #repairSelection(
    group: Group,
    groups: readonly Group[],
    isShown: () => boolean,
  ): Promise<void> {
    if (group.type !== 'Selector' || this.#choices.has(group.name)) return
    if (await this.#restoreRenamedLine(group, groups)) return
    const selected = getCurrentSelectedName(group, this.#selectedName(group.name))
    const line = hasLine(group, selected, groups)
      ? selected
      : group.all.find((member) => platformProxyUsable(member, groups))?.name
    if (!line || line === group.now) return
    await this.changeProxy(group.name, line)
    // Disconnects without a usable line: a connected person believes that their traffic takes one.
    if (isShown() && !hasLine(group, this.#selectedName(group.name), groups)) {
      await this.#stopConnection()
    }
  }

  async #stopConnection(): Promise<void> {
    if (this.read(isStartProvider)) await this.read(connectionControlProvider).setRunning(false)
  }

  /** Selects lines again that the service has renamed. */
  async restoreRenamedLines(): Promise<void> {
    const profileId = this.read(currentProfileIdProvider)
    const groups = this.read(groupsProvider)
    for (const group of groups) {
      if (!this.#isIn(profileId)) return
      if (group.type === 'Selector') await this.#restoreRenamedLine(group, groups)
    }
  }

  async #restoreRenamedLine(group: Group, groups: readonly Group[]): Promise<boolean> {
    const profileId = this.read(currentProfileIdProvider)
    const selected = this.#selectedName(group.name)
    const isGone = selected && group.all.every(({ name }) => name !== selected)
    if (profileId === null || !isGone) return false
    const name = this.read(lineKeysProvider).lineName(profileId, group.name)
    if (!name || !hasLine(group, name, groups)) return false
    await this.changeProxy(group.name, name)
    return true
  }

  /** Shows the choice at once, and selects the line in the core debounced. */
  changeProxyDebounce(groupName: string, proxyName: string): void {
    if (isBuiltInProxy(proxyName)) return
    const choice = this.#choose(groupName, proxyName)
    debouncer.call(['changeProxy', groupName], async () => {
      if (this.#choices.get(groupName) !== choice) return
      await this.changeProxy(groupName, proxyName)
      if (this.mounted) this.updateGroupsDebounce()
    })
  }

  /** Returns whether the core has selected the line and no later choice was made. If it refuses, the choice is undone. */
  async changeProxy(
    groupName: string,
    proxyName: string,
    { resetConnections = true } = {},
  ): Promise<boolean> {
    if (isBuiltInProxy(proxyName)) return false
    debouncer.cancel(['changeProxy', groupName])
    const choice = this.#choose(groupName, proxyName)
    const log = (what: string, error: unknown) => {
      logFailure(
        `changeProxy(${groupName} -> ${proxyName}) ${what}`,
        error,
        coreFailureLogLevel(error),
      )
    }
    const isLatest = () => this.#choices.get(groupName) === choice
    const settle = () => {
      if (isLatest()) this.#choices.delete(groupName)
      this.#tellOfChoices()
    }
    let changed: boolean
    try {
      changed = await this.#select(groupName, proxyName)
    } catch (error) {
      log('failed', error)
      if (isLatest()) this.#takeBack(groupName, choice)
      settle()
      return false
    }
    choice.taken.name = proxyName
    if (!isLatest()) return false
    if (changed && resetConnections) {
      await this.#resetConnections().catch((error) => log('connection reset failed', error))
    }
    settle()
    return true
  }

  #choose(groupName: string, proxyName: string): Choice {
    const { taken } = this.#choices.get(groupName) ?? {
      taken: { name: this.#selectedName(groupName) },
    }
    const choice = { taken }
    this.#choices.set(groupName, choice)
    this.#tellOfChoices()
    this.notifier(profilesActionProvider).updateCurrentSelectedMap(groupName, proxyName)
    return choice
  }

  #tellOfChoices(): void {
    this.notifier(isChoosingLineProvider).set(this.#choices.size > 0)
  }

  async #select(groupName: string, proxyName: string): Promise<boolean> {
    const core = this.read(coreHandlerProvider)
    const { message, changed } = await core.changeProxy({ groupName, proxyName })
    if (message) throw new MessageException(message)
    return changed
  }

  #takeBack(groupName: string, { taken }: Choice): void {
    this.notifier(profilesActionProvider).updateCurrentSelectedMap(groupName, taken.name)
    const { changeProxyFailedTip } = currentAppLocalizations.value
    this.read(dialogsProvider).showBanner(changeProxyFailedTip, { level: 'error' })
  }

  /** Open connections would stay on the former line. */
  #resetConnections(): Promise<void> {
    const core = this.read(coreHandlerProvider)
    const { closeConnections } = this.read(appSettingProvider)
    return closeConnections ? core.closeConnections() : core.resetConnections()
  }

  /** Stores which group the person has opened. */
  updateCurrentGroupName(groupName: string): void {
    const profile = this.read(currentProfileProvider)
    if (!profile || profile.currentGroupName === groupName) return
    this.notifier(profilesProvider).put({ ...profile, currentGroupName: groupName })
  }

  #selectedName(groupName: string): string {
    return this.read(currentProfileProvider)?.selectedMap.get(groupName) ?? ''
  }

  /** Whether this notifier is still in use, and the profile still the current one. */
  #isIn(profileId: bigint | null): boolean {
    return this.mounted && this.read(currentProfileIdProvider) === profileId
  }
}

interface Choice {
  /** The core's last confirmed selection, to return to when it refuses a choice. Choices in quick succession share it. */
  readonly taken: { name: string }
}

/** Whether the group has a member of that name through which traffic can reach a line. */
const hasLine = (group: Group, name: string, groups: readonly Group[]): boolean =>
  group.all.some((member) => member.name === name && platformProxyUsable(member, groups))

export const proxiesActionProvider = provide(ProxiesAction)
