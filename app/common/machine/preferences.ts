import type { PreferenceStore } from '../../../device/preference-store.ts'
import { compactError } from '../log/compact-error.ts'
import { commonPrint, logFailure } from '../log/log.ts'
import { isObject, type Json, type JsonObject, parseJson, stringifyJson } from '../records/json.ts'
import { anyObject, bigint, mapOf } from '../records/kind.ts'
import { ResolveOnce } from '../tasks/resolve-once.ts'

/**
 * What the app keeps by key beside its database: the settings, and what a later start must know of this one.
 *
 * The store is opened by the first call. When that fails, all that is read is missing and nothing is written, until
 * the app is started again. A write that is refused, as by a full disk, is logged and counts as not stored.
 */
export class Preferences {
  readonly #store: ResolveOnce<PreferenceStore | undefined>

  constructor(store: PreferenceStore) {
    this.#store = new ResolveOnce(async () => {
      try {
        await store.open()
        return store
      } catch (error) {
        logFailure('Opening the preferences failed', error)
        return undefined
      }
    })
  }

  /** Whether the store could be opened. */
  async isInit(): Promise<boolean> {
    return (await this.#store.value) !== undefined
  }

  /**
   * The settings as they were stored, by whichever version of the app. A text that can't be read is kept aside, since
   * the next save writes over it.
   */
  getConfigMap(): Promise<JsonObject | undefined> {
    return this.#readJson('getConfigMap', 'config', anyObject.fromJson, 'unreadable_config')
  }

  /** Whether the settings are stored. */
  saveConfig(config: JsonObject): Promise<boolean> {
    return this.#setText('config', stringifyJson(config))
  }

  /** The core settings of old versions, which kept them apart. */
  getClashConfigMap(): Promise<JsonObject | undefined> {
    return this.#readJson('getClashConfigMap', 'clash_config', anyObject.fromJson)
  }

  clearClashConfig(): Promise<boolean> {
    return this.#remove('clash_config')
  }

  /** The layout of the stored data; 0 before it had a number. */
  getVersion(): Promise<number> {
    return this.#getInteger('version')
  }

  setVersion(): Promise<boolean> {
    return this.#setInteger('version', 1)
  }

  /** The last step by which stored settings were brought up to date. */
  getUpgradeVersion(): Promise<number> {
    return this.#getInteger('upgradeVersion')
  }

  setUpgradeVersion(lastStep: number): Promise<boolean> {
    return this.#setInteger('upgradeVersion', lastStep)
  }

  /** The ids that are being given to what had other ones in an old version; nothing once all of it is stored. */
  getMigrationIds(): Promise<ReadonlyMap<string, bigint> | undefined> {
    return this.#readJson('getMigrationIds', 'migration_ids', mapOf(bigint).fromJson)
  }

  saveMigrationIds(ids: ReadonlyMap<string, bigint> | undefined): Promise<boolean> {
    return ids === undefined
      ? this.#remove('migration_ids')
      : this.#setText('migration_ids', stringifyJson(mapOf(bigint).toJson(ids)))
  }

  /** The crash guard's record of the last start. */
  getBootRecord<Record>(fromJson: (json: JsonObject) => Record): Promise<Record | undefined> {
    return this.#readJson('getBootRecord', 'boot_record', (json) =>
      isObject(json) ? fromJson(json) : undefined,
    )
  }

  saveBootRecord(record: JsonObject): Promise<boolean> {
    return this.#setText('boot_record', stringifyJson(record))
  }

  /** Left for the VPN service, which reads it while the app is closed. */
  saveShareState(state: JsonObject): Promise<boolean> {
    return this.#setText('sharedState', stringifyJson(state))
  }

  /** The digest of the configuration that the core was last given. */
  async getAppliedConfigMd5(): Promise<string | undefined> {
    return (await this.#store.value)?.getText('applied_config_md5')
  }

  saveAppliedConfigMd5(digest: string | undefined): Promise<boolean> {
    return digest === undefined
      ? this.#remove('applied_config_md5')
      : this.#setText('applied_config_md5', digest)
  }

  /** The id by which a platform's support chat recognises a guest. */
  async getSupportVisitor(platformId: string): Promise<string | undefined> {
    return (await this.#store.value)?.getText(`supportVisitor:${platformId}`)
  }

  saveSupportVisitor(platformId: string, visitorKey: string): Promise<boolean> {
    return this.#setText(`supportVisitor:${platformId}`, visitorKey)
  }

  /** The invitation from the last link that led into a platform. */
  getInvitation<Invitation>(
    platformOrigin: string,
    fromJson: (json: Json) => Invitation,
  ): Promise<Invitation | undefined> {
    return this.#readJson('getInvitation', `${invitationKey}${platformOrigin}`, fromJson)
  }

  saveInvitation(platformOrigin: string, invitation: JsonObject | undefined): Promise<boolean> {
    const key = `${invitationKey}${platformOrigin}`
    return invitation === undefined
      ? this.#remove(key)
      : this.#setText(key, stringifyJson(invitation))
  }

  /** Whether this mark was stored under the name for a reader's notices. */
  async hasNoticeMark(reader: string, name: string, mark: true | string): Promise<boolean> {
    const key = noticeKey(reader, name)
    const store = await this.#store.value
    const stored = mark === true ? store?.getFlag(key) : store?.getText(key)
    // A stored text is no `true`, and the reverse: reading the wrong type throws.
    return (await stored?.catch(() => undefined)) === mark
  }

  saveNoticeMark(reader: string, name: string, mark: true | string): Promise<boolean> {
    const key = noticeKey(reader, name)
    return mark === true
      ? this.#write(key, (store) => store.setFlag(key, mark))
      : this.#setText(key, mark)
  }

  /** When a reader last had the notices, by the service's clock. What can't be read counts as never. */
  async getNoticeSync(reader: string): Promise<number | undefined> {
    try {
      return await (await this.#store.value)?.getInteger(noticeKey(reader, 'last_sync'))
    } catch (error) {
      logFailure('getNoticeSync', error)
      return undefined
    }
  }

  saveNoticeSync(reader: string, time: number): Promise<boolean> {
    return this.#setInteger(noticeKey(reader, 'last_sync'), time)
  }

  async #getInteger(key: string): Promise<number> {
    return (await (await this.#store.value)?.getInteger(key)) ?? 0
  }

  #setInteger(key: string, value: number): Promise<boolean> {
    return this.#write(key, (store) => store.setInteger(key, value))
  }

  #setText(key: string, value: string): Promise<boolean> {
    return this.#write(key, (store) => store.setText(key, value))
  }

  #remove(key: string): Promise<boolean> {
    return this.#write(key, (store) => store.remove(key))
  }

  /** Returns whether the change was stored. */
  async #write(key: string, change: (store: PreferenceStore) => Promise<void>): Promise<boolean> {
    const store = await this.#store.value
    if (!store) return false
    try {
      await change(store)
      return true
    } catch (error) {
      logFailure(`"${key}" was not stored`, error)
      return false
    }
  }

  /** A value that can't be read is logged, and treated as missing. */
  async #readJson<Value>(
    operation: string,
    key: string,
    read: (json: Json) => Value,
    keptAsideAs?: string,
  ): Promise<Value | undefined> {
    let text: string | undefined
    try {
      text = await (await this.#store.value)?.getText(key)
      return text === undefined ? undefined : read(parseJson(text))
    } catch (error) {
      commonPrint.log(`${operation} error ${compactError(error)}`, 'warning')
      if (keptAsideAs && text !== undefined) await this.#setText(keptAsideAs, text)
      return undefined
    }
  }
}

const invitationKey = 'torvane.invite.v1.'
const noticeKey = (reader: string, name: string) => `pebbo.notifications.${reader}.${name}`
