/*
 * Turns a settings document in the first layout into items for the database plus the settings that
 * remain. The caller collects the former ids with legacyIds, pairs each with a new bigint, and
 * hands that map to oldToNowTask, which resolves ids and references through it. An item without a
 * new id, or whose needed text is not a string, is left out and does not stop the rest. The
 * conversion also writes files under names made of new ids, so a repeated run with the same map
 * reaches the same paths.
 */
import type { Files } from '../../../device/files.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { isList, isObject, type Json, type JsonObject } from '../../common/records/json.ts'
import { decodeSalvaging } from '../../common/records/salvage.ts'
import { parseRule, type Rule } from '../../core/rules/rule.ts'
import { Profile, usualUpdateDuration } from '../../profiles/profile.ts'
import type { DisabledRule } from '../../profiles/rules/disabled-rule.ts'
import { Script, save } from '../../profiles/scripts/script.ts'
import type { MigrationData } from '../../profiles/stored/migration-data.ts'

// The first version stored profiles, scripts and rules in the settings document, with strings as ids.

/** The former ids of all items that get a new one, in the order of the document. */
export function legacyIds(document: JsonObject): string[] {
  const { scripts, rules, profiles } = document
  // Rules added to a profile have ids of their own and follow their profile. For example, a script
  // s1, a rule r1 and a profile p2 with an added rule r3 give s1, r1, p2, r3.
  const own = objectsOf(profiles).flatMap((profile) => [profile, ...addedRules(profile)])
  return [...objectsOf(scripts), ...objectsOf(rules), ...own].flatMap(({ id }) =>
    typeof id === 'string' ? [id] : [],
  )
}

/** Separates the database's items from the settings, and copies files to their present paths. */
export async function oldToNowTask(
  document: JsonObject,
  newIds: ReadonlyMap<Json | undefined, bigint>,
  appPath: AppPath,
  files: Files,
): Promise<MigrationData> {
  const scripts: Script[] = []
  const rules: Rule[] = []
  const profiles: Profile[] = []
  const disabledRules: DisabledRule[] = []

  // A null profileId makes the rules global; otherwise they belong to that profile.
  const addRules = (items: readonly JsonObject[], profileId: bigint | null) => {
    for (const { id, value } of items) {
      const newId = newIds.get(id)
      if (newId === undefined || typeof value !== 'string') continue
      rules.push({ ...parseRule(value, newId), profileId })
    }
  }
  for (const { id, label, content } of objectsOf(document.scripts)) {
    const newId = newIds.get(id)
    if (newId === undefined || typeof label !== 'string' || typeof content !== 'string') continue
    const script = { ...Script.defaults, id: newId, label, lastUpdateTime: new Date() }
    scripts.push(await save(script, content, appPath, files))
  }
  addRules(objectsOf(document.rules), null)
  for (const profile of objectsOf(document.profiles)) {
    const newId = newIds.get(profile.id)
    if (newId === undefined) continue
    const { type, scriptOverwrite } = objectOrEmpty(profile.overwrite)
    // The computed fields come after the spread, so they win over stored ones of the same name. A
    // profile with a url and the overwrite type "script" becomes "url" and "script"; one with
    // neither becomes "file" and "standard", with scriptId null.
    const present = {
      ...profile,
      type: profile.url ? 'url' : 'file',
      extendType: type === 'script' ? 'script' : 'standard',
      scriptId: newIds.get(objectOrEmpty(scriptOverwrite).scriptId) ?? null,
    }
    // The required fields are always set, even if the rest is damaged.
    const read = (sound: Json) =>
      Profile.fromJson({
        autoUpdateDuration: usualUpdateDuration * 1000,
        ...objectOrEmpty(sound),
        id: newId,
      })
    // In read, the usual duration stands before the spread, so a stored one replaces it, while the
    // new id stands after it, so the former string id cannot return.
    profiles.push(decodeSalvaging('profile', present, read))
    addRules(addedRules(profile), newId)
    for (const id of disabledRuleIds(profile)) {
      // A profile may still list a rule that is gone. Such an id has no entry in the map and is
      // dropped.
      const ruleId = newIds.get(id)
      if (ruleId !== undefined) disabledRules.push({ profileId: newId, ruleId })
    }
    // The file still bears the former id. It is copied, not moved, so a run that is repeated after
    // an interruption finds it again.
    const file = appPath.getProfilePath(profile.id as string)
    // A profile that was never downloaded has no file.
    if (await files.stat(file)) await files.copyAtomically(file, appPath.getProfilePath(`${newId}`))
  }
  const currentProfileId = newIds.get(document.currentProfileId) ?? null
  return {
    configMap: { ...withPresentNames(document), currentProfileId },
    scripts,
    rules,
    profiles,
    disabledRules,
    proxyGroups: [],
    clashProviders: [],
  }
}

/**
 * Adds the present names beside the former ones, which stay in the result. A restoreStrategy that
 * already exists wins over recoveryStrategy, because appSetting is spread after it.
 */
function withPresentNames(document: JsonObject): JsonObject {
  const { dav = null, proxiesStyle = null, accessControl, isAccessControl = null } = document
  const appSetting = objectOrEmpty(document.appSetting)
  const vpnProps = objectOrEmpty(document.vpnProps)
  // The switch stood apart from the lists: isAccessControl true and { acceptList } become {
  // acceptList, enable: true }. Without such an object, the one within vpnProps is used, or null.
  const accessControlProps = isObject(accessControl)
    ? { ...accessControl, enable: isAccessControl }
    : (vpnProps.accessControl ?? null)
  return {
    ...document,
    davProps: dav,
    appSettingProps: { restoreStrategy: appSetting.recoveryStrategy ?? null, ...appSetting },
    proxiesStyleProps: proxiesStyle,
    vpnProps: { ...vpnProps, accessControlProps },
  }
}

const standardOverwrite = (profile: JsonObject) =>
  objectOrEmpty(objectOrEmpty(profile.overwrite).standardOverwrite)

const addedRules = (profile: JsonObject) => objectsOf(standardOverwrite(profile).addedRules)

/**
 * The entries are not checked here; one that is not a known id finds nothing in the map.
 */
function disabledRuleIds(profile: JsonObject): readonly Json[] {
  const { disabledRuleIds } = standardOverwrite(profile)
  return isList(disabledRuleIds) ? disabledRuleIds : []
}

const objectsOf = (json: Json | undefined) => (isList(json) ? json.filter(isObject) : [])

const objectOrEmpty = (json: Json | undefined): JsonObject => (isObject(json) ? json : {})
