import type { Device } from '../../device/device.ts'
import { isObject, type Json, type JsonObject } from '../common/records/json.ts'
import { integer, type Kind, listOf, UnreadableError } from '../common/records/kind.ts'
import { isBlank } from '../common/text.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { endsSession, PlatformApiException, requestFailed } from './api-exception.ts'
import type { PlatformConfig } from './config/config.ts'
import { type Discovery, PlatformEndpoints } from './discovery/endpoints.ts'
import { type PlatformAnswer, type PlatformRequest, PlatformTransport } from './transport.ts'

/**
 * The API client of the commercial service. Each operation is a function that takes it as first argument:
 *
 *     export const plans = (api: PlatformApi, session: string) =>
 *       api.request('user/plan/fetch', listOf(PlatformPlan).fromJson, { session })
 *
 * All failures are thrown as `PlatformApiException`.
 */
export class PlatformApi {
  readonly config
  readonly #transport
  readonly #supportTransport

  constructor(device: Device, config: PlatformConfig, discovery?: Discovery) {
    const { apiOrigins, supportOrigin, platformId } = config
    const transportTo = (endpoints: PlatformEndpoints) =>
      new PlatformTransport(device, endpoints, platformId)
    this.config = config
    this.#transport = transportTo(new PlatformEndpoints(apiOrigins, discovery))
    this.#supportTransport = supportOrigin
      ? transportTo(new PlatformEndpoints([supportOrigin]))
      : this.#transport
  }

  /** The current origins of the API. */
  get endpoints(): PlatformEndpoints {
    return this.#transport.endpoints
  }

  /** Returns the "data" of the answer. */
  request<T>(path: string, fromJson: Reader<T>, request?: ApiRequest): Promise<T> {
    return this.send(path, ({ data = null }) => fromJson(data), request)
  }

  /** Returns one page of a list. Pages are counted from 1. */
  requestPage<T>(
    path: string,
    item: Kind<T>,
    page: number,
    { query, ...request }: ApiRequest,
  ): Promise<PlatformAgentPage<T>> {
    const filters = Object.entries(query ?? {}).filter(([, value]) => value !== '')
    const read = ({ data = null, total }: JsonObject) => {
      const items = listOf(item).fromJson(data)
      return { items, total: integer.or(items.length).fromJson(total ?? null) }
    }
    const pageQuery = { page: String(page), page_size: '20', ...Object.fromEntries(filters) }
    return this.send(path, read, { ...request, query: pageQuery })
  }

  /** Returns the whole envelope, for answers with fields beside "data". */
  async send<T>(
    path: string,
    read: (envelope: JsonObject) => T,
    { useSupportOrigin = false, ...request }: ApiRequest = {},
  ): Promise<T> {
    const transport = useSupportOrigin ? this.#supportTransport : this.#transport
    try {
      const { status, envelope = {} } = await transport.ask(path, request)
      if (status === 200) return read(envelope)
      throw refusal(status, envelope, request)
    } catch (error) {
      throw error instanceof PlatformApiException ? error : requestFailed(error)
    }
  }

  /** Writes the answer to a file, whatever its format. Throws the device's errors. */
  download(path: string, file: string, request: PlatformRequest): Promise<PlatformAnswer> {
    return this.#transport.download(path, file, request)
  }

  /** Aborts all requests and refuses further ones. */
  close(): void {
    this.#supportTransport.close()
    this.#transport.close()
  }
}

export interface ApiRequest extends PlatformRequest {
  /** Sends the request to the support's origin, which may work when the API's origins don't. */
  readonly useSupportOrigin?: boolean
}

export interface PlatformAgentPage<T> {
  readonly items: readonly T[]
  /** The number of items on all pages. */
  readonly total: number
}

export type Reader<T> = (json: Json) => T

/** A reader for answers whose "data" is only `true`. */
export function done(json: Json): void {
  if (json !== true) throw new UnreadableError('true')
}

function refusal(
  statusCode: number,
  envelope: JsonObject,
  { session }: PlatformRequest,
): PlatformApiException {
  const { message, code, data, errors } = envelope
  return new PlatformApiException(
    typeof message === 'string' && !isBlank(message)
      ? message
      : currentAppLocalizations.value.platformRequestFailed,
    {
      statusCode,
      sessionEnded: Boolean(session) && endsSession(envelope),
      code: typeof code === 'string' ? code : null,
      data: isObject(data) ? data : null,
      errors: isObject(errors) ? errors : {},
    },
  )
}
