import { currentProfileProvider } from '../profiles/current-profile.ts'
import { Notifier } from '../state/notifier.ts'
import { derive, provide } from '../state/provide.ts'
import type { Access } from '../state/scope.ts'

// What the start asks of rooms that are still to be built, each under the name that it will have there. Until then it
// does what is true without that room. Whoever builds one takes it out of here.

abstract class Controller extends Notifier<void> {
  protected override build(): void {}
}

/** Nobody can sign in yet. */
class PlatformAccount extends Controller {
  async restore(): Promise<void> {}
}
export const platformAccountProvider = provide(PlatformAccount)

/** Without accounts, a profile is all that a person needs. */
export const whoHasProfileMayConnectProvider = derive(
  ({ watch }) => watch(currentProfileProvider) !== null,
)

/** Loads what anybody may see of the service, before it is asked for. */
export async function preloadPlatformData(_read: Access['read']): Promise<void> {}

/** Keeps the code of an invitation that a link brought. */
class PlatformInviteStore extends Controller {
  async capture(_link: URL): Promise<void> {}
}
export const platformInviteStoreProvider = provide(PlatformInviteStore)

/** Has the pictures at hand before they are shown. */
export async function precacheTargetIcons(
  _sources: readonly string[],
  _read: Access['read'],
): Promise<void> {}
