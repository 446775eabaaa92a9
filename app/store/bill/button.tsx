import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import './button.css'

interface StorePaymentButtonProps {
  label: string
  onPressed: () => unknown
  /** One that is `disabled` would drop the focus, often just after it was pressed. */
  enabled?: boolean
  look?: 'primary' | 'secondary' | 'text' | 'muted'
  /** Shows that it is at work, in place of its label. */
  loading?: boolean
}

export function StorePaymentButton(props: StorePaymentButtonProps) {
  const { label, onPressed, enabled = true, look = 'primary', loading = false } = props
  const Button = look === 'primary' || look === 'secondary' ? FilledButton : TextButton
  const isUsable = enabled && !loading
  return (
    <Button
      className="store-payment-button"
      data-look={look}
      aria-disabled={!isUsable}
      aria-busy={loading}
      icon={loading && <ActivityIndicator size={18} />}
      onClick={() => isUsable && void onPressed()}
    >
      {label}
    </Button>
  )
}
