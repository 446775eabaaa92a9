import type { Device } from '../../../device/device.ts'
import { ascending } from '../../common/collections.ts'
import { toSha256 } from '../../common/encodings/to-sha256.ts'
import { MessageException, PlatformConfigOptionException } from '../../common/exceptions.ts'
import { logFailure } from '../../common/log/log.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import {
  entriesOf,
  isList,
  isObject,
  type Json,
  type JsonObject,
  objectOf,
  stringifyJson,
} from '../../common/records/json.ts'
import { decodePlatformConfig, type PlatformConfig } from './config.ts'
import { maxDocumentBytes, parseObject, requireObject, utf8 } from './published-json.ts'
import { type Issue, RollbackFloor } from './rollback-floor.ts'
import { verifyPlatformSignature } from './signatures.ts'
import { whileLocked } from './while-locked.ts'

/** A configuration that was signed by one of the built-in keys. */
interface SignedConfig {
  readonly config: PlatformConfig
  /** The exact text that was signed. */
  readonly source: string
  readonly signature: JsonObject
}

/**
 * Selects the configuration by which the app finds its service: the built-in one, a newer one from the data folder or
 * the command line, or the one that an earlier start accepted.
 */
export class PlatformConfigLoader {
  readonly #files
  readonly #keys
  readonly #appPath
  readonly #builtIn

  constructor({ files, keys }: Pick<Device, 'files' | 'keys'>, appPath: AppPath, builtIn: string) {
    this.#files = files
    this.#keys = keys
    this.#appPath = appPath
    this.#builtIn = decodePlatformConfig(builtIn)
  }

  /** Loads the configuration. If a path is given, that file must be valid and is used. */
  load(path?: string): Promise<PlatformConfig> {
    return whileLocked(this.#files, this.#appPath.platformConfigLockPath, async () => {
      const builtIn = this.#builtIn
      const isBuiltInAllowed = await this.#isAllowed(builtIn)
      // Prevents a later rollback below the built-in configuration.
      if (isBuiltInAllowed) await this.#floorOf(builtIn).raise(issueOf(builtIn))

      const signed = path === undefined ? await this.#findSigned() : await this.#readSpecified(path)
      if (signed) return await this.#accept(signed)
      if (isBuiltInAllowed) return builtIn
      throw new MessageException('No current trusted platform configuration is available')
    })
  }

  async #readSpecified(path: string): Promise<SignedConfig> {
    let signed: SignedConfig | undefined
    try {
      signed = await this.#readExternal(path)
    } catch (cause) {
      const reason = (cause as Error).message
      const message = `Specified platform configuration is invalid: ${reason}`
      throw new PlatformConfigOptionException(message, { cause })
    }
    if (signed) return signed
    throw new PlatformConfigOptionException('Specified platform configuration is missing')
  }

  /** The newer of the external and the accepted configuration, if both are for the same service. */
  async #findSigned(): Promise<SignedConfig | undefined> {
    const [external, accepted] = await Promise.all([
      this.#unlessRejected('Default', () => this.#readExternal(this.#appPath.platformConfigPath)),
      this.#unlessRejected('Accepted', () => this.#readAccepted()),
    ])
    if (!external || !accepted) return external ?? accepted
    const isOlder =
      external.config.platformId === accepted.config.platformId &&
      external.config.configVersion < accepted.config.configVersion
    return isOlder ? accepted : external
  }

  async #unlessRejected(
    title: string,
    read: () => Promise<SignedConfig | undefined>,
  ): Promise<SignedConfig | undefined> {
    try {
      return await read()
    } catch (error) {
      return logFailure(`${title} platform configuration was rejected`, error)
    }
  }

  /** Reads a configuration and the signature file beside it. */
  async #readExternal(path: string): Promise<SignedConfig | undefined> {
    const source = await this.#readShort(path, maxDocumentBytes)
    if (source === undefined) return undefined
    const signature = await this.#readShort(`${path}.sig`, 1024)
    if (signature === undefined) throw new SyntaxError('The platform signature is missing')
    return await this.#verify(source, parseObject(signature))
  }

  async #readAccepted(): Promise<SignedConfig | undefined> {
    const { acceptedPlatformConfigPath } = this.#appPath
    // The document is stored as a JSON string, in which escapes make it longer.
    const text = await this.#readShort(acceptedPlatformConfigPath, 3 * maxDocumentBytes)
    if (text === undefined) return undefined
    const { source, signature } = parseObject(text)
    if (typeof source !== 'string') {
      throw new SyntaxError('Accepted platform configuration is invalid')
    }
    return await this.#verify(source, requireObject(signature))
  }

  async #readShort(path: string, longest: number): Promise<string | undefined> {
    const facts = await this.#files.stat(path)
    if (!facts) return undefined
    if (facts.size <= longest) return await this.#files.readText(path)
    throw new SyntaxError(`The file is longer than ${longest} bytes`)
  }

  async #verify(source: string, signature: JsonObject): Promise<SignedConfig> {
    await verifyPlatformSignature(utf8.encode(source), signature, this.#builtIn.configurationKeys)
    const config = decodePlatformConfig(source)
    if (await this.#isAllowed(config)) return { config, source, signature }
    throw new SyntaxError('Platform configuration rollback rejected')
  }

  /** Stores the copy before raising the floor: a floor above all stored configurations would prevent the start. */
  async #accept({ config, source, signature }: SignedConfig): Promise<PlatformConfig> {
    const path = this.#appPath.acceptedPlatformConfigPath
    const copy = stringifyJson({ source, signature })
    if ((await this.#files.readText(path)) !== copy) await this.#files.writeAtomically(path, copy)
    await this.#floorOf(config).raise(issueOf(config))
    return config
  }

  #isAllowed(config: PlatformConfig): Promise<boolean> {
    return this.#floorOf(config).allows(issueOf(config))
  }

  #floorOf({ platformId }: PlatformConfig): RollbackFloor {
    return new RollbackFloor(this.#keys, `torvane.platform.config.v1.${platformId}`)
  }
}

const issueOf = ({ configVersion, document }: PlatformConfig): Issue => ({
  version: configVersion,
  digest: toSha256(stringifyJson(canonical(document))),
})

/** Canonical JSON: the keys sorted by code units. */
function canonical(json: Json): Json {
  if (isList(json)) return json.map(canonical)
  if (!isObject(json)) return json
  const entries = entriesOf(json).map(([key, value]) => [key, canonical(value)] as const)
  return objectOf(entries.sort(([one], [other]) => ascending(one, other)))
}
