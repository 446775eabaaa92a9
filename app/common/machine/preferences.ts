import type { PreferenceStore } from '../../../device/preference-store.ts'
import { compactError } from '../log/compact-error.ts'
import { commonPrint, logFailure } from '../log/log.ts'
import { isObject, type Json, type JsonObject, parseJson, stringifyJson } from '../records/json.ts'
import { anyObject, bigint, mapOf } from '../records/kind.ts'
import { ResolveOnce } from '../tasks/resolve-once.ts'

/**
 * The app's key-value store, for the settings and whatever the next start needs.
 *
 * The first call opens the store. If that fails, all values are missing and nothing is written until the next start. A
 * failed write, such as to a full disk, is logged and returns false.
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
   * The settings as they were stored, by any version of the app. An unreadable text is copied to another key, since the
   * next save overwrites it.
   */
  getConfigMap(): Promise<JsonObject | undefined> {
    return this.#readJson('getConfigMap', 'config', anyObject.fromJson, 'unreadable_config')
  }

  /** Returns whether the settings were stored. */
  saveConfig(config: JsonObject): Promise<boolean> {
    return this.#setText('config', stringifyJson(config))
  }

  /** The core's settings, which old versions stored separately. */
  getClashConfigMap(): Promise<JsonObject | undefined> {
    return this.#readJson('getClashConfigMap', 'clash_config', anyObject.fromJson)
  }

  clearClashConfig(): Promise<boolean> {
    return this.#remove('clash_config')
  }

  /** The version of the stored data's format; 0 if it was written before there were versions. */
  getVersion(): Promise<number> {
    return this.#getInteger('version')
  }

  setVersion(): Promise<boolean> {
    return this.#setInteger('version', 1)
  }

  /** The number of the last upgrade step that was applied to the settings. */
  getUpgradeVersion(): Promise<number> {
    return this.#getInteger('upgradeVersion')
  }

  setUpgradeVersion(lastStep: number): Promise<boolean> {
    return this.#setInteger('upgradeVersion', lastStep)
  }

  /** The new ids of a running migration, by the old ones; undefined once the migration is complete. */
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

  /** Stores the data that the VPN service reads while the app is closed. */
  saveShareState(state: JsonObject): Promise<boolean> {
    return this.#setText('sharedState', stringifyJson(state))
  }

  /** The digest of the configuration that was last sent to the core. */
  async getAppliedConfigMd5(): Promise<string | undefined> {
    return (await this.#store.value)?.getText('applied_config_md5')
  }

  saveAppliedConfigMd5(digest: string | undefined): Promise<boolean> {
    return digest === undefined
      ? this.#remove('applied_config_md5')
      : this.#setText('applied_config_md5', digest)
  }

  /** The id with which a guest continues their conversation in the support chat. */
  async getSupportVisitor(platformId: string): Promise<string | undefined> {
    return (await this.#store.value)?.getText(`supportVisitor:${platformId}`)
  }

  saveSupportVisitor(platformId: string, visitorKey: string): Promise<boolean> {
    return this.#setText(`supportVisitor:${platformId}`, visitorKey)
  }

  /** The invitation from the last link, for a later registration. */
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

  /** Whether a reader's mark for a notice was stored, such as that it was read. */
  async hasNoticeMark(reader: string, name: string, mark: true | string): Promise<boolean> {
    const key = noticeKey(reader, name)
    const store = await this.#store.value
    const stored = mark === true ? store?.getFlag(key) : store?.getText(key)
    // Reading a text as a flag throws, and so does the reverse. Both mean that the mark is another one.
    return (await stored?.catch(() => undefined)) === mark
  }

  saveNoticeMark(reader: string, name: string, mark: true | string): Promise<boolean> {
    const key = noticeKey(reader, name)
    return mark === true
      ? this.#write(key, (store) => store.setFlag(key, mark))
      : this.#setText(key, mark)
  }

  /** The service's time of the reader's last notice feed; undefined if it can't be read. */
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
