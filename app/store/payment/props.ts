import type { PaymentFlow, Purchase } from './flow.ts'
import type { PaymentState } from './state.ts'

/** What each piece of the payment page is given. */
export interface PaymentProps {
  flow: PaymentFlow
  state: PaymentState
  /** As the order has it, once there is one. */
  offer: Pick<Purchase, 'plan' | 'period'>
}
