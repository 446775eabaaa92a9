/*
 * A computer asks for a code, and a phone with a session lets it in. The computer polls with one
 * secret, the phone scans and confirms with the other, and the computer then exchanges the
 * approved code for a session of its own. The operations share one map of codes in memory, and
 * each lookup checks the secret and the expiry again. Confirming works with or without a scan
 * before it, but an exchange needs the confirmation first.
 */
import { type Account, secret, signOut } from './accounts.ts'
import { programme, Refusal, type SentFields } from './programme.ts'

interface Code {
  readonly qr_id: string
  readonly scan_secret: string
  readonly poll_secret: string
  /**
   * In seconds of the service's clock. A code made at 1000 ends at 1120: it is found at 1119 and
   * refused at 1120.
   */
  readonly expires_at: number
  /** The computer that shows it. */
  readonly desktop: SentFields
  state: 'pending' | 'scanned' | 'approved' | 'used' | 'cancelled'
  /** Who lets the computer in. */
  account?: Account
}

/** A computer shows a code, and a phone that is signed in lets it in. */
export const qrSignInProgramme = programme(({ accounts, clock }) => {
  const codes = new Map<unknown, Code>()
  const find = (data: SentFields, secret: 'scan_secret' | 'poll_secret'): Code => {
    const code = codes.get(data.qr_id)
    // A wrong id, a wrong secret and an expired code get the same refusal, so the answer doesn't
    // tell which it was.
    if (!code || code[secret] !== data[secret] || code.expires_at <= clock.now()) throw unknown()
    return code
  }
  /** One that lets nobody in yet. */
  const findWaiting = (data: SentFields): Code => {
    const code = find(data, 'scan_secret')
    // A scanned code still counts as waiting, or the phone could not confirm after its scan.
    if (code.state !== 'pending' && code.state !== 'scanned') throw unknown()
    return code
  }
  const statusOf = ({ state, expires_at }: Code) => ({ state, expires_at })
  const cancel = (code: Code) => {
    code.state = 'cancelled'
    return statusOf(code)
  }
  return {
    operations: {
      'POST passport/app/qr/create': ({ data: desktop }) => {
        const code: Code = {
          qr_id: secret(),
          scan_secret: secret(),
          poll_secret: secret(),
          expires_at: clock.now() + 120,
          desktop,
          state: 'pending',
        }
        codes.set(code.qr_id, code)
        // Both secrets go to the computer, which needs one for polling and one to show to the
        // phone.
        const { state: _, desktop: __, ...shown } = code
        return { ...shown, poll_seconds: 2 }
      },
      'POST passport/app/qr/status': ({ data }) => statusOf(find(data, 'poll_secret')),
      'POST passport/app/qr/scan-status': ({ data }) => statusOf(find(data, 'scan_secret')),
      'POST passport/app/qr/cancel': ({ data }) => cancel(find(data, 'poll_secret')),
      'POST user/devices/qr/cancel': ({ data }) => cancel(find(data, 'scan_secret')),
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
      'POST user/devices/qr/confirm': ({ data, session }) => {
        const code = findWaiting(data)
        signOut(session.account, data.revoke_device_ids as unknown[])
        // Only the boolean `true` signs out the phone itself; the text "true" does not.
        if (data.confirm_self_logout === true) signOut(session.account, [session.device.id])
        code.state = 'approved'
        code.account = session.account
        return statusOf(code)
      },
      'POST passport/app/qr/exchange': ({ data }) => {
        const code = find(data, 'poll_secret')
        if (code.state !== 'approved' || !code.account) {
          throw new Refusal(409, 'QR_NOT_APPROVED', 'The phone has not confirmed the sign-in.')
        }
        // Set before the sign-in, so that a second exchange of the same code gets the 409 above.
        code.state = 'used'
        return accounts.signIn(code.account, code.desktop)
      },
    },
  }
})

const unknown = () => new Refusal(404, 'QR_UNKNOWN', 'This code is no longer valid.')
