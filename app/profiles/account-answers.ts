import { derive } from '../state/container/provide.ts'

// What the profiles ask of the account, which stands above them and gives the answers.

/** The profile that was made from the account's subscription; null while there is none. */
export const accountProfileIdProvider = derive((): bigint | null => null)

/** Knows the lines of the account's profiles again when the service has given them other names. */
export interface LineKeys {
  /** Notes which line was chosen in a group. */
  record(profileId: bigint, groupName: string, proxyName: string): void
  /** What the line is called now that was chosen last in a group. */
  lineName(profileId: bigint, groupName: string): string | undefined
}

export const lineKeysProvider = derive(
  (): LineKeys => ({ record: () => {}, lineName: () => undefined }),
)
