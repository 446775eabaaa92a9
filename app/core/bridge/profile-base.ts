import { anyObject, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'
import { openAnswer, packProfile, type RawProfile } from '../configuration/raw-profile.ts'

/** A stored profile as the core has read it. */
export const ProfileBase = record(
  {
    /** All but the rules. */
    config: anyObject,
    /** Another one whenever the file has another content. */
    digest: string,
    /** The rules that take everything. */
    matchRules: listOf(string),
    /** Takes what no rule matches; empty where the profile has nothing for that. */
    fallbackTarget: string,
    proxyCount: integer,
    groupCount: integer,
    ruleCount: integer,
  },
  { keys: kebabCase },
)
export interface ProfileBase extends Omit<ValueOf<typeof ProfileBase>, 'config'> {
  readonly config: RawProfile
}

/** Reads a long answer of the core, in which the profile stays packed. */
export function openProfileBase(answer: Uint8Array): ProfileBase {
  const { config, ...base } = ProfileBase.fromJson(openAnswer(answer))
  return { ...base, config: packProfile(JSON.stringify(config)) }
}
