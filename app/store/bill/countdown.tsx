/*
 * Shows the time left to pay and reports when it runs out. Polling runs a step that stores the
 * service's present time, which renders the text anew, and that checks the deadline. The polling
 * stops once no time is left or the order has no remaining time to show.
 */
import { useRef, useState } from 'react'
import { announced } from '../../../kit/status/live-region.tsx'
import { clockText } from '../../common/date-time.ts'
import { useActivePolling } from '../../elements/polling/active-polling.ts'
import { serviceNow } from '../../platform/service-clock.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { type PlatformOrder, paymentDeadline, paymentSecondsRemaining } from '../records/order.ts'
import './countdown.css'

interface StoreOrderCountdownProps {
  order: PlatformOrder
  /** Called once for each payment deadline. */
  onExpired?: () => void
}

/** The remaining time to pay an order. It is computed from the clock, so it is correct even after a pause. */
export function StoreOrderCountdown({ order, onExpired }: StoreOrderCountdownProps) {
  const texts = useAppLocalizations()
  const [now, setNow] = useState(serviceNow)
  // The deadline already reported. A ref, since changing it needs no new render.
  const expired = useRef<string>(undefined)
  const step = (stop: () => void) => {
    setNow(serviceNow())
    const left = paymentSecondsRemaining(order)
    // Stops for null as well as for 0, but only 0 goes on to report an expiry below.
    if (!left) stop()
    // Joins trade number and deadline, so that a repeated step for the same deadline stays quiet,
    // while another order or a changed deadline is reported again.
    const deadline = `${order.tradeNo} ${paymentDeadline(order)}`
    if (left !== 0 || expired.current === deadline) return
    expired.current = deadline
    onExpired?.()
  }
  useActivePolling('payment countdown', step, order)

  const seconds = paymentSecondsRemaining(order, now)
  if (seconds === null) return null

  return (
    <span className="store-order-countdown" role="timer">
      <span>{texts.storePaymentRemaining(clockText(seconds / 60, seconds % 60))}</span>
      {seconds === 0 && <span ref={announced}>{texts.storePaymentExpired}</span>}
    </span>
  )
}
