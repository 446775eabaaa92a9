/*
 * Changes the mode only after the selected line has a place in the new mode's main group, so that
 * the switch doesn't silently move traffic to another line. `changeMode` records the request,
 * `#prepare` finds the target group and `#select` puts the line there; a false from either ends
 * the change with the old mode in place. Selecting can take time, so `#requested` and
 * `#isSelecting` let a later call overrule a running one.
 */
import { sameContent } from '../common/records/same-content.ts'
import type { Group } from '../core/groups/group.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import {
  groupsProvider,
  selectedProxyNameProvider,
  simpleCurrentGroupProvider,
  simpleGroupsForMode,
  simpleMainGroup,
} from '../lines/groups.ts'
import { proxiesActionProvider } from '../lines/proxies-action.ts'
import { platformProxyUsable } from '../lines/proxy-usable.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { profilesActionProvider } from '../profiles/profiles-action.ts'
import type { Mode } from '../settings/patch-clash-config.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { currentAppLocalizations, type PlainTextKey } from '../texts/app-localizations.ts'

/** Switches between rule and global mode, and keeps the selected line. */
class ModeAction extends Notifier<void> {
  /**
   * The mode asked for last, also by calls that return early because a change is running.
   */
  #requested: Mode | undefined
  #isSelecting = false

  protected override build(): void {}

  async changeMode(mode: Mode): Promise<void> {
    // Direct mode is ignored here, and doesn't cancel a running change either.
    if (mode === 'direct') return
    // Has to be set before the check below, or a running change would never learn of this request.
    this.#requested = mode
    // A running change checks `#requested` before it ends.
    if (this.#isSelecting) return
    const settings = this.notifier(patchClashConfigProvider)
    // The same mode again needs no selection, but still reaches the update below.
    if (settings.state.mode !== mode && !(await this.#prepare(mode))) return
    // Rule mode turns `geoAutoUpdate` on; global mode leaves it as it was.
    settings.update((config) => ({
      ...config,
      mode,
      geoAutoUpdate: config.geoAutoUpdate || mode === 'rule',
    }))
  }

  /** Selects the line in the new mode's main group. Returns false, and keeps the mode, if that is impossible. */
  async #prepare(mode: Mode): Promise<boolean> {
    const groups = this.read(groupsProvider)
    // A selection without groups can't be checked, so the change is refused. Without a selection
    // there is nothing to lose, and it goes on.
    const hasSelected = this.read(currentProfileProvider)?.selectedMap.size
    if (groups.length === 0 && hasSelected) return this.#refuse('platformConfigUnavailable')
    const target = simpleMainGroup(simpleGroupsForMode(groups, mode))
    const choice = this.#choice()
    // Nothing to carry if the target is the choice's own group or the chosen line itself. If
    // `GLOBAL` is on "Lines" and rule mode's main group is "Lines", that group already holds the
    // right line. From "Lines" on "Osaka" to `GLOBAL`, the line has to be carried.
    if (choice && target?.name !== choice.group && target?.name !== choice.line) {
      if (!(await this.#carry(choice, target))) return false
      // Much can change during the wait: the notifier may be gone, another mode wanted, or another
      // line or profile chosen. The mode then stays as it is, without a message.
      const isWanted = this.mounted && this.#requested === mode
      if (!isWanted || !sameContent(choice, this.#choice())) return false
    }
    // Without a target, global mode still has a known group name, while rule mode keeps the
    // current one.
    const groupName = target?.name ?? (mode === 'global' ? 'GLOBAL' : null)
    if (groupName) this.notifier(proxiesActionProvider).updateCurrentGroupName(groupName)
    return true
  }

  /** The currently selected line; null without one. */
  #choice(): Choice | null {
    const group = this.read(simpleCurrentGroupProvider)
    const line = group && this.read(selectedProxyNameProvider(group.name))
    const profileId = this.read(currentProfileProvider)?.id
    return group && line ? { profileId, group: group.name, line } : null
  }

  async #carry(choice: Choice, target: Group | undefined): Promise<boolean> {
    this.#isSelecting = true
    try {
      return await this.#select(choice, target)
    } finally {
      // Also after an error, because a flag left set would make each later change return early.
      this.#isSelecting = false
    }
  }

  /** Selects the person's line in the new mode's group, or the line's former group if only that is a member. */
  async #select({ group, line }: Choice, target: Group | undefined): Promise<boolean> {
    const groups = this.read(groupsProvider)
    // The line itself comes before its former group, and either counts only if it is a usable
    // member of the target.
    const carried = [line, group].find((name) => {
      const member = target?.all.find((proxy) => proxy.name === name)
      return member && platformProxyUsable(member, groups)
    })
    if (!target || !carried) return this.#refuse('simpleNoAvailableLine')
    // Only a `Selector` takes a choice from outside. Another type will do if it is already on the
    // wanted member; a `URLTest` on "Tokyo" is refused when "Osaka" is wanted.
    if (target.type !== 'Selector')
      return target.now === carried || this.#refuse('changeProxyFailedTip')
    // A connected core has to accept the line, and its answer decides whether the mode changes.
    if (this.read(coreStatusProvider) === 'connected') {
      const options = { resetConnections: false }
      return await this.notifier(proxiesActionProvider).changeProxy(target.name, carried, options)
    }
    // Without a connected core, the choice is only noted in the profile's selections.
    this.notifier(profilesActionProvider).updateCurrentSelectedMap(target.name, carried)
    return true
  }

  /**
   * Returns the literal `false`, so that callers can show the reason and end the change in one
   * expression.
   */
  #refuse(reason: PlainTextKey): false {
    this.read(dialogsProvider).showBanner(currentAppLocalizations.value[reason], { level: 'error' })
    return false
  }
}

interface Choice {
  /**
   * Part of the comparison after the wait, so that equal names in another profile don't pass as
   * the same choice.
   */
  readonly profileId: bigint | undefined
  readonly group: string
  readonly line: string
}

export const modeActionProvider = provide(ModeAction)
