import type { UpdateParams } from '../../core/bridge/update-params.ts'
import type { DomainRoutes } from '../../core/rules/domain-route.ts'
import type { Access } from '../../state/container/scope.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import {
  accountRoutingReadProvider,
  domainRoutingPatchProvider,
  type Socks5ChainPatch,
  socks5ChainPatchProvider,
} from '../account-answers.ts'
import { type SetupPatch, setupPatchProvider, updateParamsProvider } from './setup-patch.ts'
import { readSetupState, type SetupState } from './setup-state.ts'

/** Everything that the core's configuration depends on. While it is unchanged, there is nothing to apply. */
export interface SetupInputs {
  readonly state: SetupState
  readonly patch: SetupPatch
  readonly params: UpdateParams
  readonly domainRoutes: DomainRoutes
  readonly chain: Socks5ChainPatch
}

export async function readSetupInputs(
  read: Access['read'],
  ready: Access['ready'],
): Promise<SetupInputs> {
  await ready(accountRoutingReadProvider)
  const profileId = read(currentProfileIdProvider)
  const state = await readSetupState(profileId, read)
  // The account's providers below depend on the current profile, so all must be read for the same one.
  if (profileId !== read(currentProfileIdProvider)) return await readSetupInputs(read, ready)
  return {
    state,
    patch: read(setupPatchProvider),
    params: read(updateParamsProvider),
    domainRoutes: read(domainRoutingPatchProvider),
    chain: read(socks5ChainPatchProvider),
  }
}
