/*
 * Holds sign-in codes in memory and moves them from pending through scanned and approved to
 * consumed. The computer creates a code, asks for its status and exchanges it with poll_secret,
 * while the phone scans and confirms with scan_secret. Requests about an existing code go through
 * find, which checks the secret and the time, and tests an approval anew. So a code can end
 * between two requests without anything having watched it. The codes are in no stored state, and a
 * restart forgets them.
 */
import { secret, signOut } from '../accounts.ts'
import { minute } from '../clock.ts'
import { programme, Refusal, type SentFields, type Session, wrongField } from '../programme.ts'

interface Code {
  readonly scan_secret: string
  readonly poll_secret: string
  /**
   * Can change: an approval may move it later.
   */
  expires_at: number
  /** The computer that shows the code. */
  readonly desktop: SentFields
  /**
   * The first three are open, the others are ends. 'invalidated' means that an approval no longer
   * held when find looked at it.
   */
  state: 'pending' | 'scanned' | 'approved' | 'consumed' | 'cancelled' | 'invalidated'
  /** The session that has approved the sign-in, and the devices to sign out in exchange. */
  approval?: Session & { readonly deviceIds: readonly unknown[] }
}

/** A computer shows a code, and a phone that is signed in lets it in. */
export const qrSignInProgramme = programme(({ accounts, clock }) => {
  const codes = new Map<unknown, Code>()

  /** Finds a code by one of its secrets. Only an open code expires: how it ended can be asked later too. */
  const find = (sent: SentFields, secret: 'scan_secret' | 'poll_secret'): Code => {
    const code = codes.get(sent.qr_id)
    // An unknown id and a wrong secret are refused alike. A missing secret is undefined, which
    // equals no stored one.
    if (!code || code[secret] !== sent[secret]) throw expired()
    if (isOpen(code) && code.expires_at <= clock.now()) throw expired()
    // The account may have changed since the approval, for example because the phone was signed
    // out. Testing it here means that status and exchange both see the change.
    if (code.state === 'approved' && !stillHolds(code)) code.state = 'invalidated'
    return code
  }
  /** Finds a code that is still valid and not yet approved. */
  const findWaiting = (sent: SentFields): Code => {
    const code = find(sent, 'scan_secret')
    // A scanned code passes too, so a phone may scan again before it confirms.
    if (code.state !== 'pending' && code.state !== 'scanned') throw expired()
    return code
  }

  const create = (desktop: SentFields) => {
    const shown = { qr_id: secret(), scan_secret: secret(), poll_secret: secret() }
    const expires_at = clock.now() + 5 * minute
    codes.set(shown.qr_id, { ...shown, expires_at, desktop, state: 'pending' })
    return { ...shown, expires_at, poll_seconds: 2 }
  }
  const status = (sent: SentFields) => statusOf(find(sent, 'poll_secret'))
  const confirm = (sent: SentFields, { account, device }: Session) => {
    const code = findWaiting(sent)
    const deviceIds: unknown[] = Array.isArray(sent.revoke_device_ids) ? sent.revoke_device_ids : []
    // Only the boolean true confirms; the text 'true' doesn't.
    if (deviceIds.includes(device.id) && sent.confirm_self_logout !== true) {
      const message = 'Confirm that this phone is to be signed out.'
      throw wrongField('confirm_self_logout', 'SELF_LOGOUT_UNCONFIRMED', message)
    }
    const approval = { account, device, deviceIds }
    // Tries the approval on a copy, so a refusal leaves the code waiting and the phone can confirm
    // again with devices to sign out. With a limit of 3 and 3 other devices staying, 3 < 3 fails;
    // giving up one makes it 2 < 3.
    if (!stillHolds({ ...code, approval })) {
      const data = { device_summary: accounts.summaryOf(account, device) }
      throw new Refusal(409, 'DEVICE_LIMIT_EXCEEDED', 'Too many devices are signed in.', { data })
    }
    // Leaves the computer at least a minute to fetch its session: 10 seconds left become 60, but
    // 200 stay 200.
    const expires_at = Math.max(code.expires_at, clock.now() + minute)
    return statusOf(Object.assign(code, { state: 'approved' as const, approval, expires_at }))
  }
  const exchange = (sent: SentFields) => {
    const code = find(sent, 'poll_secret')
    // Also refuses a second exchange, as the first one leaves the code consumed.
    if (!isOpen(code)) throw expired()
    if (!code.approval) {
      throw new Refusal(409, 'QR_NOT_APPROVED', 'The phone has not confirmed the sign-in.')
    }
    code.state = 'consumed'
    // The chosen devices stay signed in until the computer takes their place.
    signOut(code.approval.account, code.approval.deviceIds)
    return accounts.signIn(code.approval.account, code.desktop)
  }

  return {
    create,
    status,
    exchange,
    operations: {
      'POST passport/app/qr/create': ({ data }) => create(data),
      'POST passport/app/qr/status': ({ data }) => status(data),
      'POST passport/app/qr/cancel': ({ data }) => cancel(find(data, 'poll_secret')),
      'POST passport/app/qr/exchange': ({ data }) => exchange(data),
      'POST user/devices/qr/scan': ({ data, session }) => {
        const code = findWaiting(data)
        code.state = 'scanned'
        const { platform, model, os_version, app_version } = code.desktop
        return {
          ...statusOf(code),
          desktop: { platform, model, os_version, app_version },
          device_summary: accounts.summaryOf(session.account, session.device),
        }
      },
      'POST user/devices/qr/confirm': ({ data, session }) => confirm(data, session),
      'POST user/devices/qr/cancel': ({ data }) => cancel(find(data, 'scan_secret')),
      'POST passport/app/qr/scan-status': ({ data }) => statusOf(find(data, 'scan_secret')),
    },
    catchUp() {
      for (const [id, { expires_at }] of codes) {
        // Ended codes stay for 10 minutes past their expiry, so that the computer can still ask
        // how they ended. One that nobody approves goes after 15 minutes in all.
        if (expires_at + 10 * minute < clock.now()) codes.delete(id)
      }
    },
  }
})

const isOpen = ({ state }: Code) => ['pending', 'scanned', 'approved'].includes(state)

/** Whether the phone is signed in, and there will be room for the computer. */
function stillHolds({ approval, desktop }: Code): boolean {
  if (!approval) return false
  const { account, device, deviceIds } = approval
  // Devices to be signed out don't count, nor does an earlier sign-in of the same installation,
  // whose place the computer can take.
  const staying = account.devices.filter(
    ({ id, installationId }) =>
      !deviceIds.includes(id) && installationId !== desktop.installation_id,
  )
  // Looks for the phone's own device object, not for its id. An account without a limit has room
  // for any number.
  return account.devices.includes(device) && staying.length < (account.deviceLimit ?? Infinity)
}

function cancel(code: Code) {
  // Cancelling twice is harmless and gives the same answer; only a consumed code can't be taken
  // back.
  if (code.state === 'consumed') {
    throw new Refusal(409, 'GRANT_CONSUMED', 'The computer is signed in already.')
  }
  code.state = 'cancelled'
  return statusOf(code)
}

const statusOf = ({ state, expires_at }: Code) => ({ state, expires_at })

const expired = () => new Refusal(410, 'GRANT_EXPIRED', 'This code is no longer valid.')
