import { derive } from '../state/provide.ts'

// What the lines ask of the account, which stands above them and gives the answers.

/** What the service tells people of a line. */
export interface CatalogLine {
  readonly displayName: string | null
  /** In capital letters. */
  readonly countryCode: string | null
  /** Over which place it leads. */
  readonly relayLabel: string | null
}

/** Finds a line by the name that it has in the core; undefined when the service doesn't list it. */
export const catalogLineProvider = derive(
  () =>
    (_name: string): CatalogLine | undefined =>
      undefined,
)
