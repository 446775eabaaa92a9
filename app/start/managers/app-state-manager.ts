/*
 * Connects changes of state to the controllers that act on them, and keeps no state of its own.
 * Frequent changes, of the settings or of the need to update groups, go to debounced calls. Hiding
 * the page saves at once what is still waiting, and showing it again refreshes what may have
 * changed meanwhile. Icons are requested as soon as their groups or sets are known.
 */
import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'
import { locationPermissionsProvider } from '../../connection/wifi.ts'
import { precacheTargetIcons } from '../../elements/icons/target-icons.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { needUpdateGroupsProvider } from '../../lines/delays/sorting.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { cover } from '../../profiles/icon-sets/icon-set.ts'
import { iconSetsProvider } from '../../profiles/icon-sets/icon-sets.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { routeTrackerProvider } from '../../state/machine/route-tracker.ts'
import { configProvider } from '../../state/settings.ts'
import { storeActionProvider } from '../../state/store-action.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'

/** Calls the controllers when parts of the state change, such as saving changed settings. */
export class AppStateManager extends Notifier<void> {
  protected override build(): void {
    const { listen, notifier, read } = this
    const store = notifier(storeActionProvider)
    listen(configProvider, () => store.savePreferencesDebounce())
    // Takes any change in the store action's own state as a failed save. The text is looked up at
    // that moment, so it is in the current language.
    listen(storeActionProvider, () => {
      const { settingsSaveFailed } = currentAppLocalizations.value
      read(dialogsProvider).showBanner(settingsSaveFailed, { level: 'error' })
    })
    listen(appVisibleProvider, (visible) => {
      // A hidden page may be closed without any further event.
      if (visible) this.#resume()
      else void store.savePending()
    })
    listen(needUpdateGroupsProvider, () => notifier(proxiesActionProvider).updateGroupsDebounce())
    const precache = (icons: readonly string[]) => void precacheTargetIcons(icons, read)
    const immediately = { immediately: true }
    // Groups and icon sets may be there before this manager is built. Without the immediate call,
    // their icons would wait for the next change.
    listen(groupsProvider, (groups) => precache(groups.map(({ icon }) => icon)), immediately)
    // The value is undefined while there are no loaded sets, and then counts as an empty list.
    listen(iconSetsProvider, ({ value = [] }) => precache(value.map(cover)), immediately)
  }

  #resume(): void {
    // The person may have changed the permission in the system settings while the page was hidden.
    void this.notifier(locationPermissionsProvider).refresh()
    runAfterFrame(() => {
      // The frame comes later, and the manager may have been disposed by then.
      if (this.mounted) this.notifier(routeTrackerProvider).markResumed()
    })
  }
}

export const appStateManagerProvider = provide(AppStateManager)
