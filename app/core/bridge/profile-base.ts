import { anyObject, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'
import { openAnswer, packProfile, type RawProfile } from '../configuration/raw-profile.ts'

/** A stored profile as the core has read it. */
export const ProfileBase = record(
  {
    /** The profile without its rules. */
    config: anyObject,
    /** A digest of the file's content. */
    digest: string,
    /** The profile's MATCH rules. */
    matchRules: listOf(string),
    /** The target of traffic that no rule matches; empty when the profile has none. */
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

/** Decodes the core's answer, but leaves the profile in it unparsed. */
export function openProfileBase(answer: Uint8Array): ProfileBase {
  const { config, ...base } = ProfileBase.fromJson(openAnswer(answer))
  return { ...base, config: packProfile(JSON.stringify(config)) }
}
