import { dateTime } from '../../common/date-time.ts'
import {
  bigint,
  boolean,
  integer,
  mapOf,
  oneOf,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** A bundle of rules and scripts that change decrypted traffic. */
export const MitmModule = record({
  id: bigint,
  name: string,
  description: string.or(''),
  /** Null for a local module. */
  url: string.orNull,
  enabled: boolean.or(true),
  order: integer.orNull,
  arguments: mapOf(string).or(new Map()),
  /** The contents of its files, by name. */
  resources: mapOf(string).or(new Map()),
  /** Marks a module that came with the app. */
  system: string.orNull,
  /** The number of its scripts. */
  scripts: integer.or(0),
  lastUpdateTime: dateTime,
})
export interface MitmModule extends ValueOf<typeof MitmModule> {}

/** A list among the rules of a module, by the key under which the core reads it. */
export const MitmList = oneOf({
  hostname: 'hostname',
  urlRewrite: 'url-rewrite',
  headerRewrite: 'header-rewrite',
  bodyRewrite: 'body-rewrite',
  mapLocal: 'map-local',
  script: 'script',
})
export type MitmList = ValueOf<typeof MitmList>
