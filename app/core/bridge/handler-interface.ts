import { type Channels, coreChannel } from '../../../device/channels.ts'
import type { CoreAnswer, CoreMethods } from '../../../device/core-protocol.ts'
import { DeviceError } from '../../../device/device-error.ts'
import type { Files } from '../../../device/files.ts'
import { type Json, type JsonObject, stringifyJson } from '../../common/records/json.ts'
import {
  anyJson,
  anyObject,
  boolean,
  type Kind,
  listOf,
  string,
} from '../../common/records/kind.ts'
import { withTimeout } from '../../common/tasks/with-timeout.ts'
import { onWorker } from '../../common/tasks/worker-task.ts'
import type { RawProfile } from '../configuration/raw-profile.ts'
import { Delay } from '../groups/delay.ts'
import { ExternalProvider } from '../reports/external-provider.ts'
import { type TrackerInfo, trackerInfosOf } from '../reports/tracker-info.ts'
import { Traffic } from '../reports/traffic.ts'
import { CoreMethodException, CoreTimeoutException } from './method-exception.ts'
import {
  ChangeProxyParams,
  ChangeProxyResult,
  CompiledRuleSet,
  InitParams,
  ProxiesData,
  TestDelayParams,
} from './method-params.ts'
import { openProfileBase, ProfileBase } from './profile-base.ts'
import { SetupParams } from './setup-params.ts'
import { UpdateParams } from './update-params.ts'

/** Calls the proxy core, one method for each of its own. Throws `CoreMethodException` or `CoreTimeoutException`. */
export class CoreHandlerInterface {
  readonly #channels: Channels
  readonly #files: Files
  #calls = 0

  constructor(channels: Channels, files: Files) {
    this.#channels = channels
    this.#files = files
  }

  isInit(): Promise<boolean> {
    return this.#ask(boolean, 'core.initialized')
  }

  init(params: InitParams): Promise<void> {
    return this.#tell('core.init', InitParams.toJson(params))
  }

  setupConfig(params: SetupParams): Promise<void> {
    return this.#tell('config.setup', SetupParams.toJson(params))
  }

  updateConfig(params: UpdateParams): Promise<void> {
    return this.#tell('config.update', UpdateParams.toJson(params))
  }

  /** The error in a profile's file; empty when it is valid. */
  validateConfig(path: string): Promise<string> {
    return this.#ask(string, 'config.validate', { path })
  }

  /** The whole profile in a file. */
  async readConfig(path: string): Promise<RawProfile> {
    const answer = await this.#call('config.read', { path })
    return answer instanceof Uint8Array ? answer : anyObject.fromJson(resultOf(answer))
  }

  /** The text of an age-encrypted file. */
  decryptConfig(path: string, secretKey: string): Promise<string> {
    return this.#ask(string, 'config.decrypt', { path, 'secret-key': secretKey })
  }

  async getProfileBase(path: string): Promise<ProfileBase> {
    const answer = await this.#call('profile.base', { path })
    if (answer instanceof Uint8Array) return await openProfileBaseTask(answer)
    return ProfileBase.fromJson(resultOf(answer))
  }

  /** Deletes the files that the core has stored for a profile. */
  clearEffect(profileId: bigint): Promise<void> {
    return this.#tell('profile.clearEffect', { 'profile-id': profileId })
  }

  /** The proxies of a file with share links. */
  convertProxies(path: string): Promise<readonly JsonObject[]> {
    return this.#ask(listOf(anyObject), 'proxy.convert', { path })
  }

  getExternalProviders(): Promise<readonly ExternalProvider[]> {
    return this.#ask(listOf(ExternalProvider), 'provider.list')
  }

  updateExternalProvider(name: string): Promise<void> {
    return this.#tell('provider.update', { name })
  }

  /** Compiles a rule set, after downloading it if there is a URL, and returns its format. */
  compileRuleSet(name: string, url: string): Promise<CompiledRuleSet> {
    return this.#ask(CompiledRuleSet, 'ruleSet.compile', { name, url })
  }

  getProxies(): Promise<ProxiesData> {
    return this.#ask(ProxiesData, 'proxy.list')
  }

  changeProxy(params: ChangeProxyParams): Promise<ChangeProxyResult> {
    return this.#ask(ChangeProxyResult, 'proxy.select', ChangeProxyParams.toJson(params))
  }

  testDelay(params: TestDelayParams): Promise<Delay> {
    return this.#ask(Delay, 'proxy.testDelay', TestDelayParams.toJson(params), 30_000)
  }

  /** The number of bytes in the last second. */
  getTraffic(onlyProxy: boolean): Promise<Traffic> {
    return this.#ask(Traffic, 'traffic.current', { 'only-proxy': onlyProxy })
  }

  /** The number of bytes since the last reset. */
  getTotalTraffic(onlyProxy: boolean): Promise<Traffic> {
    return this.#ask(Traffic, 'traffic.total', { 'only-proxy': onlyProxy })
  }

  resetTraffic(): Promise<void> {
    return this.#tell('traffic.reset')
  }

  async getConnections(): Promise<TrackerInfo[]> {
    return trackerInfosOf(await this.#ask(anyJson, 'connection.list'))
  }

  /** Clears the core's DNS cache, so that new connections look names up again. Open connections go on. */
  resetConnections(): Promise<void> {
    return this.#tell('connection.reset')
  }

  /** Ends all open connections. */
  closeConnections(): Promise<void> {
    return this.#tell('connection.closeAll')
  }

  /** Starts or stops the events for the core's log. A new core sends none. */
  followLog(follows: boolean): Promise<void> {
    return this.#tell(follows ? 'log.start' : 'log.stop')
  }

  /** Opens the core's port. */
  startListener(): Promise<void> {
    return this.#tell('listener.start')
  }

  stopListener(): Promise<void> {
    return this.#tell('listener.stop')
  }

  async #tell(method: keyof CoreMethods, options?: JsonObject): Promise<void> {
    await this.#ask(anyJson, method, options)
  }

  async #ask<T>(
    kind: Kind<T>,
    method: keyof CoreMethods,
    options?: JsonObject,
    limit?: number,
  ): Promise<T> {
    const answer = await this.#call(method, options, limit)
    const read = answer instanceof Uint8Array ? decode(new TextDecoder().decode(answer)) : answer
    return kind.fromJson(resultOf(read))
  }

  /** Returns a large answer as bytes, not yet parsed. */
  #call(
    method: keyof CoreMethods,
    options: JsonObject = {},
    limit?: number,
  ): Promise<CoreAnswer | Uint8Array> {
    const id = String(++this.#calls)
    const call = stringifyJson({ id, method, arguments: options })
    const fail = () => Promise.reject(new CoreTimeoutException(method))
    return withTimeout(this.#invoke(call), fail, limit)
  }

  async #invoke(call: string): Promise<CoreAnswer | Uint8Array> {
    try {
      const answer = decode(await this.#channels.call(coreChannel, 'invoke', call))
      if (!answer.file) return answer
      const spilled = await this.#files.readBytes(answer.file)
      await this.#files.remove(answer.file)
      return spilled ?? missing()
    } catch (error) {
      if (!(error instanceof DeviceError)) throw error
      throw new CoreMethodException('transport_error', error.message)
    }
  }
}

const openProfileBaseTask = onWorker(
  () => new Worker(new URL('./profile-base.worker.ts', import.meta.url), { type: 'module' }),
  async () => openProfileBase,
)

/** Plain `JSON.parse` is exact enough here: none of the numbers is an id. */
function decode(text: unknown): CoreAnswer {
  return typeof text === 'string' && text ? JSON.parse(text) : missing()
}

function missing(): never {
  throw new CoreMethodException('no_response', 'The core gave no answer')
}

function resultOf({ result = null, error }: CoreAnswer): Json {
  if (error) throw new CoreMethodException(error.code, error.message, error.details)
  return result as Json
}
