/*
 * Holds the phone's side of a QR sign-in as one state, from the scan to a final phase. Building it
 * sends the scan; confirm sends the chosen devices and starts polling, and the poll's answer
 * decides how it ends. Since a failed request may still have reached the service, failures of
 * confirm and cancel are followed by a status check before they are shown. The selection, the
 * acknowledgement and the device summary together decide whether approval is allowed.
 */
import { logFailure } from '../../common/log/log.ts'
import { onBeat } from '../../common/tasks/beat.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import { PlatformApiException } from '../../platform/api-exception.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { devicesToSignOut } from '../../platform/operations/devices.ts'
import {
  cancelMobileQr,
  confirmQr,
  type PlatformQrPayload,
  type PlatformQrScan,
  qrScanStatus,
  scanAfterRefusal,
  scanQr,
} from '../../platform/operations/qr-sign-in.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { family } from '../../state/container/provide.ts'
import { NotifierProvider } from '../../state/container/provider.ts'
import type { Scope } from '../../state/container/scope.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { platformDevicesProvider } from '../devices/devices.ts'
import { platformAccountProvider, sessionProvider } from '../session/signed-in.ts'

export interface QrApprovalState {
  /**
   * The usual path is loading, ready, approved, done. The last three phases are final, and no
   * polling goes on in them.
   */
  readonly phase: 'loading' | 'ready' | 'approved' | 'done' | 'cancelled' | 'failed'
  readonly scan: PlatformQrScan | null
  /** The ids of the devices to sign out, in the order of selection. */
  readonly selected: readonly bigint[]
  /** Whether the person has confirmed that this phone will be signed out too. */
  readonly acknowledged: boolean
  /**
   * Names the request under way. While it is set, confirm and cancel return at once, so the two
   * can't overlap.
   */
  readonly work: 'approving' | 'cancelling' | null
  /**
   * In the failed phase this is the reason for the end. In ready or approved it is a passing
   * message that a later good answer clears.
   */
  readonly error: string | null
}

export const selfSelected = ({ scan, selected }: QrApprovalState): boolean =>
  scan?.deviceSummary?.devices.some(({ id, current }) => current && selected.includes(id)) ?? false

/**
 * Without a device summary nothing has to be signed out, so an empty selection is enough.
 */
export const need = ({ scan }: QrApprovalState): number =>
  scan?.deviceSummary ? devicesToSignOut(scan.deviceSummary) : 0

/**
 * For example, with one device to sign out and this phone selected, 1 >= 1 holds, but approval
 * still waits for the acknowledgement. Selecting another device instead needs none.
 */
export const canApprove = (approval: QrApprovalState): boolean =>
  approval.selected.length >= need(approval) && (approval.acknowledged || !selfSelected(approval))

/** Approves the computer whose QR code was scanned, and polls until it is signed in. */
export class QrApproval extends Notifier<QrApprovalState> {
  readonly #payload
  readonly #session
  #stopPolling: (() => void) | undefined
  readonly #checking = new SharedTask<void>()

  constructor(scope: Scope, payload: PlatformQrPayload) {
    super(scope)
    this.#payload = payload
    // Read once, so that every request uses the session the page was opened with, and #finish can
    // tell whether another one has replaced it.
    this.#session = this.read(sessionProvider)
  }

  protected override build(): QrApprovalState {
    this.onDispose(() => this.#stopPolling?.())
    const start = { scan: null, selected: [], acknowledged: false, work: null }
    if (this.#session === null) {
      const error = currentAppLocalizations.value.platformScanLoginRequired
      return { ...start, phase: 'failed', error }
    }
    void this.#load(this.#session)
    return { ...start, phase: 'loading', error: null }
  }

  select(selected: readonly bigint[]): void {
    this.change({ selected })
    // An acknowledgement counts only while this phone is selected. Otherwise deselecting and
    // reselecting it would carry the old consent over.
    if (!selfSelected(this.state)) this.acknowledge(false)
  }

  acknowledge(acknowledged: boolean): void {
    this.change({ acknowledged })
  }

  async confirm(): Promise<void> {
    const { scan, work, selected } = this.state
    if (this.#session === null || scan === null || work !== null) return
    this.change({ work: 'approving', error: null })
    const choice = { revokeDeviceIds: selected, logsOutItself: selfSelected(this.state) }
    try {
      await confirmQr(this.#api, this.#session, this.#payload, choice)
      this.#waitForComputer()
    } catch (failure) {
      // A refusal that brings a renewed scan means that the devices have changed since. The old
      // selection may not fit the new list, so the person starts choosing afresh.
      const renewed = scanAfterRefusal(failure, scan)
      if (!renewed) return await this.#settle(reportFailure('Approving a computer', failure))
      const error = currentAppLocalizations.value.platformConfirmNeedsSelect
      this.change({ scan: renewed, selected: [], acknowledged: false, work: null, error })
    }
  }

  async cancel(): Promise<void> {
    if (this.#session === null || this.state.work !== null) return
    this.change({ work: 'cancelling' })
    try {
      await cancelMobileQr(this.#api, this.#session, this.#payload)
      // The computer may have signed in while the refusal was on its way. A final phase set
      // meanwhile by the polling isn't overwritten.
      if (!this.#hasEnded) this.#end('cancelled')
    } catch (failure) {
      await this.#settle(reportFailure('Turning a computer away', failure))
    }
  }

  async #load(session: string): Promise<void> {
    try {
      this.change({ phase: 'ready', scan: await scanQr(this.#api, session, this.#payload) })
    } catch (failure) {
      this.#end('failed', reportFailure('Scanning a code', failure))
    }
  }

  #waitForComputer(): void {
    // The answer to confirm can come after the page has closed. Polling started then would never
    // be stopped, as disposal has already run.
    if (!this.mounted) return
    this.change({ phase: 'approved', work: null, error: null })
    // The person looks at the computer now, so this page may be hidden and its timers slow.
    this.#stopPolling = onBeat(2000, () => void this.#checking.run(() => this.#checkResult()))
  }

  /** Checks the state after a failed request, which may have arrived all the same. */
  async #settle(error: string): Promise<void> {
    const { phase } = this.state
    await this.#checkResult()
    // A changed phase shows that the request did arrive: if confirm failed in ready and the status
    // says approved, the error is dropped. Otherwise the error is shown and the buttons are freed.
    if (!this.#hasEnded && this.state.phase === phase) this.change({ work: null, error })
  }

  async #checkResult(): Promise<void> {
    const texts = currentAppLocalizations.value
    try {
      const { state } = await qrScanStatus(this.#api, this.#payload)
      // Checked again after the wait, since a cancel or another check may have ended the approval
      // in the meantime.
      if (this.#hasEnded) return
      // The approved status matters only in ready, where it reveals a confirmation whose answer
      // was lost. Once polling runs, it falls to the last branch, which clears the message of an
      // earlier failed poll.
      if (state === 'consumed') await this.#finish()
      else if (state === 'cancelled') this.#end('cancelled')
      else if (state === 'invalidated') this.#end('failed', texts.platformQrInvalidatedHint)
      else if (state === 'approved' && this.state.phase === 'ready') this.#waitForComputer()
      else this.change({ error: null })
    } catch (failure) {
      if (this.#hasEnded) return
      const isExpired = failure instanceof PlatformApiException && failure.code === 'GRANT_EXPIRED'
      const expired = `${texts.platformQrExpired}\n${texts.platformQrExpiredHint}`
      if (isExpired) this.#end('failed', expired)
      else this.change({ error: reportFailure('Asking for the computer', failure) })
    }
  }

  async #finish(): Promise<void> {
    // The final phase comes before the sign-out, so the page already shows success when the
    // session disappears, and a failing sign-out can't change that.
    this.#end('done')
    if (!selfSelected(this.state)) return void this.notifier(platformDevicesProvider).reload()
    // A session that is neither null nor the one of the scan belongs to a later sign-in, which
    // must not be logged out here.
    const account = this.notifier(platformAccountProvider)
    // If the heartbeat has noticed the end of the session first, this clears its "expired" message.
    if (account.state.session !== null && account.state.session !== this.#session) return
    await account
      .logout({ revoke: false })
      .catch((failure) => logFailure('Signing out failed', failure))
  }

  #end(phase: QrApprovalState['phase'], error: string | null = null): void {
    this.#stopPolling?.()
    this.change({ phase, error, work: null })
  }

  get #hasEnded(): boolean {
    // Loading counts as ended too, because there is no decision yet for a late answer to change.
    return !this.mounted || (this.state.phase !== 'ready' && this.state.phase !== 'approved')
  }

  get #api() {
    return this.read(platformApiProvider)
  }
}

/** The state of one opening of the page, by the id of its route. */
export const qrApprovalProvider = family(
  (_page: number, payload: PlatformQrPayload) =>
    new NotifierProvider((scope) => new QrApproval(scope, payload), false),
)
