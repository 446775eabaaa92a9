import { boolean, integer, listOf, mapOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

/** Options for delay tests and connections that don't come from the configuration. */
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

/** A stored profile that the core reads itself, and the app's overlay for it. */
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

/** The parameters of `config.setup`. */
export const SetupParams = record(
  {
    /** Null when the core reads the configuration from "config.yaml". */
    base: SetupBase.orNull,
    /** The selected proxy of each group. */
    selectedMap: mapOf(string),
    options: CoreOptions,
  },
  { keys: kebabCase, optional: ['base'] },
)
export interface SetupParams extends ValueOf<typeof SetupParams> {}
