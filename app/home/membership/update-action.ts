/*
 * Provides the refresh button of the app bar as data. A derived provider combines two kinds of
 * work, the account's own and the update of the plan's profile, so the button shows loading for
 * either. Pressing it refreshes the account through the task runner.
 */
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'
import { platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { busy } from '../../account/session/state.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { updatingKey } from '../../profiles/profile.ts'
import { profileProvider } from '../../profiles/profiles.ts'
import { derive } from '../../state/container/provide.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { isUpdatingProvider } from '../../state/updating-keys.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'

/**
 * Follows the profile id as well, so a change of plan switches to the new profile's update.
 * Without a profile, only the account's work counts.
 */
const isPlanUpdatingProvider = derive(({ watch }) => {
  if (busy(watch(platformAccountProvider))) return true
  const profile = watch(profileProvider(watch(platformProfileIdProvider)))
  return profile !== null && watch(isUpdatingProvider(updatingKey(profile)))
})

/** The app bar action that loads the plan and its lines again. */
export function usePlatformSubscriptionUpdateAction(): IconButtonData {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const isLoading = useProvider(isPlanUpdatingProvider)
  const update = () =>
    void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).refresh())
  // Without a handler while loading, the button can't start a second refresh on top of a running
  // one.
  return {
    glyph: AppGlyphs.refresh,
    tooltip: texts.platformUpdateSubscription,
    isLoading,
    onPressed: isLoading ? undefined : update,
  }
}
