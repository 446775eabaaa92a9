/*
 * Connects state changes to their follow-up work: saving settings, refreshing groups and loading
 * icons ahead of use. The listeners are registered once in `build` and call the notifiers that do
 * the work. Visibility has two directions: hiding the app saves what is pending, and showing it
 * again runs `#resume`.
 */
import { runAfterFrame } from '../common/run-after-frame.ts'
import { locationPermissionsProvider } from '../connection/wifi.ts'
import { groupsProvider } from '../lines/groups.ts'
import { proxiesActionProvider } from '../lines/proxies-action.ts'
import { needUpdateGroupsProvider } from '../lines/sorting.ts'
import { cover } from '../profiles/icon-set.ts'
import { iconSetsProvider } from '../profiles/icon-sets.ts'
import { appVisibleProvider } from '../state/global-state.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { routeTrackerProvider } from '../state/route-tracker.ts'
import { configProvider } from '../state/settings.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { precacheTargetIcons } from './rooms-to-come.ts'

/** Lets the controllers act on what changes in the state, whoever changed it. */
export class AppStateManager extends Notifier<void> {
  protected override build(): void {
    const { listen, notifier, read } = this
    const store = notifier(storeActionProvider)
    // Each change of the settings only asks for a debounced save; the branch for a hidden app
    // below covers a save that is still waiting.
    listen(configProvider, () => store.savePreferencesDebounce())
    listen(appVisibleProvider, (visible) => {
      // A hidden page may be closed without another word.
      if (visible) this.#resume()
      else void store.savePending()
    })
    listen(needUpdateGroupsProvider, () => notifier(proxiesActionProvider).updateGroupsDebounce())
    // Groups and icon sets may already be there when this is built. Without this option, their
    // icons would wait for the next change.
    const immediately = { immediately: true }
    listen(
      groupsProvider,
      (groups) =>
        void precacheTargetIcons(
          groups.map(({ icon }) => icon),
          read,
        ),
      immediately,
    )
    // `value` is undefined while there are no icon sets to show, and the empty list then makes
    // this a call without icons.
    listen(
      iconSetsProvider,
      ({ value = [] }) => void precacheTargetIcons(value.map(cover), read),
      immediately,
    )
  }

  #resume(): void {
    void this.notifier(locationPermissionsProvider).refresh()
    // The callback runs later, when this notifier may already be disposed, so it checks `mounted`
    // before it touches the state.
    runAfterFrame(() => {
      if (this.mounted) this.notifier(routeTrackerProvider).markResumed()
    })
  }
}

export const appStateManagerProvider = provide(AppStateManager)
