import type { AppLocalizations } from '../../app/texts/app-localizations.ts'
import type { App } from './app.ts'

/** A tab, page, sheet, dialog or menu, and the way to it from the place around. */
export interface Place {
  /** The name of the button that leads there. */
  readonly by: string | RegExp
  /** A text that shows once the place has loaded. */
  readonly shows: string | RegExp
  /** A tab's button is in the navigation; a step changes what is open. Neither has a way back of its own. */
  readonly kind?: 'tab' | 'step'
  readonly within?: readonly Place[]
}

/** A guest, and accounts of the played service, who between them get everywhere. */
export const visitors = ['guest', 'demo', 'exhausted', 'agent'] as const
export type Visitor = (typeof visitors)[number]

/** Opens each place and those within it, and goes back. `steps` does this, and may check what each place shows. */
export async function tour(
  places: readonly Place[],
  steps: { enter(place: Place): Promise<void>; leave(place: Place): Promise<void> },
): Promise<void> {
  for (const place of places) {
    await steps.enter(place)
    await tour(place.within ?? [], steps)
    if (!place.kind) await steps.leave(place)
  }
}

export const buttonTo = (app: App, { by, kind }: Place) =>
  kind === 'tab' ? app.tab(by) : app.offered(by)

/** Where a visitor can go, with the names that the places have in one language. */
export function placesOf(visitor: Visitor, texts: AppLocalizations, isWide: boolean): Place[] {
  const lines = visitor === 'guest' ? texts.simpleLoginToViewLines : 'Tokyo'
  const connect = (...within: Place[]) => [
    tab({
      by: texts.simpleConnection,
      shows: 'Two more cities',
      within: isWide ? within : [...within, at(begins(texts.simpleCurrentLine), lines)],
    }),
    ...(isWide ? [tab(at(texts.simpleLines, lines))] : []),
  ]
  const me = (...within: Place[]) => tab(at(texts.simpleMe, texts.general, ...within))
  // The store is a tab of its own only in a wide window.
  const store = (...within: Place[]) => {
    const place = at(texts.simpleStore, texts.storeBuyNow, ...within)
    return isWide ? tab(place) : me(place)
  }
  const chain = (...within: Place[]) =>
    at(texts.socks5ChainTitle, texts.socks5ChainSupplyHint, ...within)

  switch (visitor) {
    case 'guest':
      return [
        ...connect(signIn(texts)),
        store(),
        me(
          at(texts.domainRouting, texts.domainRoutingLocked),
          chain(at(texts.socks5ChainHelpButton, texts.socks5ChainHelpPrepareTitle)),
          at(begins(texts.language), texts.defaultText),
          at(texts.advancedSettings, texts.advancedSettingsLoginRequired),
          at(texts.platformLiveSupport, texts.platformLiveSupport),
          at(texts.platformAbout, 'New lines', at(texts.checkUpdate, texts.checkUpdateError)),
        ),
      ]
    case 'demo':
      return [
        ...connect(notices(texts)),
        me(
          at(
            texts.platformScanTitle,
            new RegExp(`${texts.cameraUnavailable}|${texts.cameraPermissionRequired}`),
          ),
          invitations(texts),
          at(
            begins(texts.platformDevices),
            'Office laptop',
            at(`${texts.platformDeviceRemove}: Acme One`, texts.platformDeviceRemoveTitle),
          ),
          at(begins(texts.agentCenter), texts.agentInviteLink),
          at(texts.domainRouting, texts.domainRoutingAdd, at(texts.domainRoutingAdd, texts.domain)),
          chain(at(begins(texts.socks5ChainEndpoint), texts.port)),
          at(
            texts.advancedSettings,
            texts.allowLan,
            at(begins(texts.appAccessControl), texts.turnOn, at(texts.more, texts.mode)),
          ),
        ),
      ]
    case 'exhausted':
      return [...connect(), store(...purchase(texts))]
    case 'agent':
      return [me(agentCentre(texts))]
  }
}

const signIn = (texts: AppLocalizations) =>
  at(
    texts.platformLogin,
    texts.platformGoogleContinue,
    at(texts.platformForgotPassword, texts.platformSendCode),
    at(
      texts.platformRegister,
      texts.platformAuthAgreement,
      at(texts.platformTerms, texts.platformTerms),
    ),
  )

const notices = (texts: AppLocalizations) =>
  at(
    texts.platformNotificationCenter,
    'Planned work',
    at(begins('Your traffic report'), 'Open the report'),
  )

const purchase = (texts: AppLocalizations) => [
  at(
    texts.storeBuyNow,
    'Bank card',
    at(begins(texts.storeCoupon), texts.storeCouponApply),
    step(at(begins('Bank card'), 'Wallet code')),
    step(at(begins('Wallet code'), texts.storeCoupon)),
    step(at(texts.storeConfirmRenewal, texts.storeCancelAction)),
    at(texts.storeOrderDetails, texts.storeOrderNumber),
    at(texts.storeCancelAction, texts.storeCancelOrder),
  ),
  at(texts.storeOrders, '¥'),
]

const invitations = (texts: AppLocalizations) =>
  at(
    begins(texts.inviteFriends),
    'FRIEND',
    at(texts.inviteRules, texts.inviteRulesFriendBuys),
    at(texts.inviteRecords, '***'),
    at(texts.inviteMakePoster, texts.inviteShareTo),
  )

const agentCentre = (texts: AppLocalizations) =>
  at(
    begins(texts.agentCenter),
    texts.agentAvailableBalance,
    at(texts.agentWithdraw, texts.agentWithdrawAddressLabel),
    at(texts.qrcode, texts.agentQrSave),
    at(texts.agentDomainChange, texts.agentSlugLabel),
    at(texts.agentCommissions, '***'),
    at(texts.agentInvitees, '***'),
    at(texts.agentWithdrawals, 'USDT'),
    at(texts.agentRules, texts.agentRulesBecome),
  )

function at(by: Place['by'], shows: Place['shows'], ...within: Place[]): Place {
  return { by, shows, within }
}

const tab = (place: Place): Place => ({ ...place, kind: 'tab' })
const step = (place: Place): Place => ({ ...place, kind: 'step' })
export const begins = (text: string) => new RegExp(`^${text}`)
