import { clamp } from '../../../kit/motion/clamp.ts'
import { show } from '../../common/date-time.ts'
import { type TrafficShow, traffic, trafficText } from '../../common/traffic-show.ts'
import type { PebboMascotExpression } from '../../elements/mascot/expression.ts'
import { status as planStatus } from '../../platform/operations/subscription.ts'
import { serviceNow } from '../../platform/service-clock.ts'
import { derive } from '../../state/container/provide.ts'
import type { AppLocalizations, PlainTextKey } from '../../texts/app-localizations.ts'
import { syncStepLabel } from '../../texts/labels.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { busy, type PlatformAccountState, restoring } from '../session/state.ts'
import { activePlanProvider } from './active-plan.ts'

export type SimpleAccountStatus =
  'guest' | 'free' | 'paid' | 'noPlan' | 'expired' | 'exhausted' | 'loading' | 'unavailable'

/** The account as the screens show it. The functions below return its texts. */
export interface SimpleAccount {
  readonly status: SimpleAccountStatus
  readonly state: PlatformAccountState
}

/** The current account, which also changes when the plan expires. */
export const simpleAccountProvider = derive(({ watch }): SimpleAccount => {
  const isActive = watch(activePlanProvider) !== null
  const state = watch(platformAccountProvider)
  return { status: statusOf(state, isActive), state }
})

function statusOf(state: PlatformAccountState, isActive: boolean): SimpleAccountStatus {
  const { session, subscription } = state
  if (restoring(state)) return 'loading'
  if (session === null) return 'guest'
  if (subscription === null) return busy(state) ? 'loading' : 'unavailable'
  const status = isActive ? 'active' : planStatus(subscription)
  if (status === 'no_subscription') return 'noPlan'
  if (status === 'active') return subscription.free ? 'free' : 'paid'
  return status
}

export const isActive = ({ status }: SimpleAccount): boolean =>
  status === 'free' || status === 'paid'

export const hasPlan = ({ state: { subscription } }: SimpleAccount): boolean =>
  subscription?.planId != null && subscription.name !== null

/** Whether the plan includes free traffic that is reset each day. */
export const freeDaily = ({ state: { subscription } }: SimpleAccount): boolean =>
  subscription?.free === true && subscription.dailyReset

/** The account's status as a short label. */
export const badge = ({ status }: SimpleAccount, texts: AppLocalizations): string =>
  texts[badges[status]]

const badges: Record<SimpleAccountStatus, PlainTextKey> = {
  guest: 'simpleSignedOut',
  free: 'platformPermanent',
  paid: 'platformSubscriptionActive',
  noPlan: 'simpleNotSubscribed',
  expired: 'simplePlanExpired',
  exhausted: 'platformTrafficExhausted',
  loading: 'loading',
  unavailable: 'platformRequestFailed',
}

/** The label of the button for the next step, such as renewing the plan. */
export const actionLabel = ({ status }: SimpleAccount, texts: AppLocalizations): string =>
  texts[actions[status]]

const actions: Record<SimpleAccountStatus, PlainTextKey> = {
  guest: 'simpleLoginAccount',
  free: 'platformUpgradePlan',
  paid: 'platformRenewPlan',
  noPlan: 'platformVisitStore',
  expired: 'platformRenewPlan',
  exhausted: 'platformVisitStore',
  loading: 'loading',
  unavailable: 'retry',
}

/** What the plan still offers, or what is missing to connect. */
export function summary(account: SimpleAccount, texts: AppLocalizations): string {
  switch (account.status) {
    case 'guest':
      return texts.simpleLoginSyncNotice
    case 'free':
      return `${remainingLabel(account, texts)} ${remainingText(account)}`
    case 'paid':
      return expiry(account, texts)
    case 'noPlan':
      return texts.simpleChoosePlanNotice
    case 'expired':
      return texts.simpleExpiredNotice
    case 'exhausted':
      return texts.simpleExhaustedNotice(remainingText(account))
    case 'loading':
      return loadingLabel(account, texts)
    case 'unavailable':
      return texts.platformRequestFailed
  }
}

/** The account's title, which is the name of its plan. */
export function accountName(account: SimpleAccount, texts: AppLocalizations): string {
  if (account.status === 'guest') return texts.simpleLoginPebbo
  if (account.status === 'loading') return loadingLabel(account, texts)
  const { subscription } = account.state
  // Without an answer of the service, the account may still have a plan.
  if (subscription === null) return texts.unknown
  return subscription.name ?? texts.platformNoPlan
}

/** The title that explains why no lines are shown. */
export function linesTitle(account: SimpleAccount, texts: AppLocalizations): string {
  if (account.status === 'guest') return texts.simpleLoginToViewLines
  if (account.status === 'noPlan') return texts.simpleNoUsablePlan
  return badge(account, texts)
}

/** The label that explains why the person can't connect. */
export function connectionLabel(account: SimpleAccount, texts: AppLocalizations): string {
  if (account.status === 'guest') return texts.platformSignInToConnect
  if (account.status === 'noPlan') return texts.simpleChoosePlanToConnect
  return badge(account, texts)
}

export const loadingLabel = ({ state }: SimpleAccount, texts: AppLocalizations): string =>
  state.step ? syncStepLabel(state.step, texts) : texts.loading

export function mascotExpression({ status }: SimpleAccount): PebboMascotExpression {
  if (status === 'loading') return 'connecting'
  return status === 'unavailable' ? 'failed' : status
}

/** When the plan ends, and how many days are left. */
export function expiry(account: SimpleAccount, texts: AppLocalizations): string {
  if (!hasPlan(account)) return '—'
  const expiredAt = account.state.subscription?.expiredAt
  if (!expiredAt) return texts.platformPermanent
  if (account.status === 'expired') return `${show(expiredAt)} · ${texts.simplePlanExpired}`
  const seconds = Math.trunc((expiredAt.getTime() - serviceNow()) / 1000)
  return texts.simplePlanExpiry(show(expiredAt), Math.max(0, Math.ceil(seconds / 86_400)))
}

export const remainingLabel = (account: SimpleAccount, texts: AppLocalizations): string =>
  freeDaily(account) ? texts.simpleTodayFreeTraffic : texts.simpleRemainingTraffic

/** The plan's remaining traffic, in bytes. */
export function remaining({ state }: SimpleAccount): number {
  const { transferEnable = 0, u = 0, d = 0 } = state.subscription ?? {}
  return clamp(transferEnable - u - d, 0, Math.max(0, transferEnable))
}

/** The remaining traffic with its unit. Zero has the unit of the whole allowance. */
export function remainingTraffic(account: SimpleAccount): TrafficShow {
  const bytes = remaining(account)
  const allowance = account.state.subscription?.transferEnable ?? 0
  return bytes > 0 ? traffic(bytes) : { value: '0', unit: traffic(allowance).unit }
}

const remainingText = (account: SimpleAccount): string => trafficText(remainingTraffic(account))
