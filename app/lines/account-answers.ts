import { derive } from '../state/provide.ts'

// What the lines ask of the account, which stands above them and gives the answers.

/** What the service tells people of a line. */
export interface CatalogLine {
  readonly name: string
  readonly displayName: string | null
  /** In capital letters. */
  readonly countryCode: string | null
  readonly countryName: string | null
  /** Whether it leads over another place, and over which. */
  readonly relay: boolean
  readonly relayLabel: string | null
  /** Empty when it has none. */
  readonly tag: string
  /** Whether the tag tells the person anything: what their plan has more than lesser ones. */
  readonly showsTag: boolean
  /** How many times its traffic is counted. */
  readonly rate: number
  /** The plan that a person needs for it, when theirs doesn't include it. */
  readonly unlock: {
    readonly planId: bigint
    readonly planName: string
    readonly tag: string | null
  } | null
}

/** All lines of the service, also those that the person can't use. */
export interface LineCatalog {
  /** By the names that they have in the core. */
  readonly lines: ReadonlyMap<string, CatalogLine>
  /** Whether the person's own plan would open its lines again. */
  readonly renews: boolean
}

export const lineCatalogProvider = derive((): LineCatalog => ({ lines: new Map(), renews: false }))

/** Finds a line by the name that it has in the core; undefined when the service doesn't list it. */
export const catalogLineProvider = derive(({ watch }) => {
  const { lines } = watch(lineCatalogProvider)
  return (name: string): CatalogLine | undefined => lines.get(name)
})

/** The plan that the person's lines come with. */
export interface LinePlan {
  readonly isActive: boolean
  readonly isFree: boolean
  /** Whether it is still unknown. */
  readonly isLoading: boolean
  /** Whether it is being fetched, with its lines. */
  readonly isUpdating: boolean
  /** Fetches it anew. Nobody can while they are signed out. */
  readonly update: (() => void) | null
}

export const linePlanProvider = derive(
  (): LinePlan => ({
    isActive: false,
    isFree: false,
    isLoading: false,
    isUpdating: false,
    update: null,
  }),
)

/** Leads to where a person can buy a plan; null while there is no such place. */
export const openPlanProvider = derive((): ((planId: bigint) => void) | null => null)
