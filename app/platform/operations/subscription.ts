import type { HttpHead } from '../../../device/http.ts'
import { webUriWithoutLogin } from '../../common/addresses/web-uri.ts'
import { fromSeconds } from '../../common/date-time.ts'
import type { Json } from '../../common/records/json.ts'
import {
  anyJson,
  bigint,
  integer,
  number,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { filledText, isTrue } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import type { PlatformApi } from '../api.ts'
import { endsSession, PlatformApiException } from '../api-exception.ts'
import { isOver } from '../service-clock.ts'
import type { PlatformAnswer } from '../transport.ts'

const expiry = integer.through(readExpiry, (date) => date.getTime() / 1000)

/** Reads a time in seconds or milliseconds, whichever gives a year of four digits. */
function readExpiry(value: number): Date {
  const endOfYear9999 = 253_402_300_799
  const seconds = value > endOfYear9999 ? Math.trunc(value / 1000) : value
  if (seconds <= endOfYear9999) return fromSeconds(seconds)
  throw new SyntaxError('Invalid subscription expiry')
}

function requireAddress(url: string): string {
  const address = webUriWithoutLogin(url)
  const isWeb = address?.protocol === 'https:' || address?.protocol === 'http:'
  if (isWeb && !url.includes('#')) return url
  throw new SyntaxError('Invalid platform subscription')
}

const Plan = record(
  { name: string.orNull, level: number.orNull, resetTrafficMethod: integer.orNull },
  { keys: snakeCase },
)
const Answer = record(
  {
    email: filledText,
    isFree: anyJson.or(null),
    planId: bigint.orNull,
    plan: Plan.or(Plan.defaults),
    advancedFeaturesEnabled: isTrue,
    socks5ChainEnabled: isTrue,
    /** Uploaded bytes. */
    u: integer,
    /** Downloaded bytes. */
    d: integer,
    /** The limit for uploaded and downloaded bytes together. */
    transferEnable: integer,
    expiredAt: expiry.orNull,
    /** When the traffic is reset. */
    nextResetAt: expiry.orNull,
    /** The URL of the plan's lines. It contains a token: never log it. */
    subscribeUrl: string.through(requireAddress, (url) => url),
  },
  { keys: snakeCase },
)

/** An account's plan and its used traffic. */
export interface PlatformSubscription extends Omit<ValueOf<typeof Answer>, 'isFree' | 'plan'> {
  readonly name: string | null
  /** Both `free` and `paid` are false if the service doesn't say. */
  readonly free: boolean
  readonly paid: boolean
  /** Whether the traffic is reset every day. */
  readonly dailyReset: boolean
}

export function readSubscription(json: Json): PlatformSubscription {
  const { isFree, plan, ...subscription } = Answer.fromJson(json)
  return {
    ...subscription,
    name: plan.name,
    free: isFree === true,
    paid: isFree === false,
    dailyReset: plan.resetTrafficMethod === 5,
  }
}

export type PlatformSubscriptionStatus =
  'no_subscription' | 'unavailable' | 'expired' | 'active' | 'exhausted'

export function status(subscription: PlatformSubscription): PlatformSubscriptionStatus {
  const { planId, name, u, d, transferEnable, expiredAt } = subscription
  if (planId === null || name === null) return 'no_subscription'
  if (transferEnable < 0 || u < 0 || d < 0) return 'unavailable'
  if (expiredAt && isOver(expiredAt)) return 'expired'
  return u + d < transferEnable ? 'active' : 'exhausted'
}

export const active = (subscription: PlatformSubscription): boolean =>
  status(subscription) === 'active'

export const subscription = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<PlatformSubscription> =>
  api.request('user/getSubscribe', readSubscription, { session, signal })

/** Whether a subscription's URL belongs to this service. */
export function managesSubscription({ config, endpoints }: PlatformApi, url: string): boolean {
  const address = webUriWithoutLogin(url)
  if (address?.protocol !== 'https:') return false
  const origins = [...config.apiOrigins, ...config.legacyOrigins, ...endpoints.origins]
  return (
    !url.includes('#') &&
    /^\/(api\/v1\/client\/subscribe|s\/[^/]+)$/.test(address.pathname) &&
    origins.some((origin) => new URL(origin).origin === address.origin)
  )
}

/**
 * Downloads a subscription to a file. With a session, the service finds the subscription itself. The URL is for guests
 * and for older versions of the service.
 */
export async function downloadSubscription(
  api: PlatformApi,
  url: string,
  file: string,
  { userAgent, ...request }: { userAgent: string; session?: string | null; signal?: AbortSignal },
): Promise<HttpHead> {
  if (!managesSubscription(api, url)) {
    throw new SyntaxError('Untrusted platform subscription URL')
  }
  const headers = { 'user-agent': userAgent }
  let answer: PlatformAnswer | undefined
  if (request.session) {
    answer = await api.download('user/app/subscribe', file, { ...request, headers })
    const { status, envelope } = answer
    if (status === 401 || status === 403) {
      throw noLines({ sessionEnded: status === 401 && endsSession(envelope), statusCode: status })
    }
  }
  if (!answer || answer.status === 404 || answer.status === 405) {
    const { pathname, search } = new URL(url)
    const { signal } = request
    answer = await api.download(pathname + search, file, { signal, headers })
  }
  if (answer.status === 200) return answer
  throw noLines()
}

const noLines = (refusal?: { sessionEnded: boolean; statusCode: number }) =>
  new PlatformApiException(currentAppLocalizations.value.platformConfigUnavailable, refusal)
