/*
 * Renders a payment button in one of four looks on top of two kit buttons. The filled one serves
 * 'primary' and 'secondary', the text one serves 'text' and 'muted', and `data-look` lets the
 * styles tell each pair apart.
 */
import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import './button.css'

interface StorePaymentButtonProps {
  label: string
  /**
   * May return a promise. The click discards it, so the callback has to handle its own failures.
   */
  onPressed: () => unknown
  enabled?: boolean
  look?: 'primary' | 'secondary' | 'text' | 'muted'
  /** Shows a spinner in place of the label, and disables the button. */
  loading?: boolean
}

export function StorePaymentButton(props: StorePaymentButtonProps) {
  const { label, onPressed, enabled = true, look = 'primary', loading = false } = props
  const Button = look === 'primary' || look === 'secondary' ? FilledButton : TextButton
  return (
    <Button
      className="store-payment-button"
      data-look={look}
      disabled={!enabled || loading}
      aria-busy={loading}
      icon={loading && <ActivityIndicator size={18} />}
      onClick={() => void onPressed()}
    >
      {label}
    </Button>
  )
}
