import { boolean, integer, listOf, mapOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

/** How the core tests and connects, whatever the configuration says. */
export const CoreOptions = record(
  {
    testUrl: string,
    skipCertVerify: boolean,
    /** In milliseconds. */
    delayTestTimeout: integer,
    mitmCapture: boolean.or(false),
  },
  { keys: kebabCase },
)
export interface CoreOptions extends ValueOf<typeof CoreOptions> {}

/** A stored profile that the core reads itself, and what the app lays over it. */
export const SetupBase = record(
  {
    path: string,
    /** YAML text. */
    overlay: string,
    fallbackTarget: string.orNull,
    defaultRules: listOf(string),
  },
  { keys: kebabCase },
)
export interface SetupBase extends ValueOf<typeof SetupBase> {}

/** What the core is told with a configuration. */
export const SetupParams = record(
  {
    /** Null when the configuration is a file of its own. */
    base: SetupBase.orNull,
    /** The selected proxy of each group. */
    selectedMap: mapOf(string),
    options: CoreOptions,
  },
  { keys: kebabCase, optional: ['base'] },
)
export interface SetupParams extends ValueOf<typeof SetupParams> {}
