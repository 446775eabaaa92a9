import type { PaymentFlow, Purchase } from './flow.ts'
import type { PaymentState } from './state.ts'

/** The props of the payment page's components. */
export interface PaymentProps {
  flow: PaymentFlow
  state: PaymentState
  /** The plan and period to buy. Once there is an order, they come from it. */
  offer: Pick<Purchase, 'plan' | 'period'>
}
