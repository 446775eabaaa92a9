import { derive } from '../state/container/provide.ts'

// Providers that profiles need and that the account overrides, since its room comes later.

/** The profile that was made from the account's subscription; null while there is none. */
export const accountProfileIdProvider = derive((): bigint | null => null)

/** Finds chosen lines of the account's profiles after the service has renamed them. */
export interface LineKeys {
  /** Notes which line was chosen in a group. */
  record(profileId: bigint, groupName: string, proxyName: string): void
  /** The present name of the line that was last chosen in a group. */
  lineName(profileId: bigint, groupName: string): string | undefined
}

export const lineKeysProvider = derive(
  (): LineKeys => ({ record: () => {}, lineName: () => undefined }),
)
