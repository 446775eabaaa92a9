/*
 * Shows the coupon of the order to be placed and lets the person change it. The press opens a form
 * sheet with the coupons page, which checks the code with the service. What it hands back goes to
 * the flow, which then works out the price again.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { type CouponChoice, StoreCouponsPage } from './coupons-page.tsx'
import type { PaymentProps } from './props.ts'
import '../../../kit/controls/press/press.css'
import './coupon-entry.css'

/** A button that shows the order's coupon, and opens the page to change it. */
export function CouponEntry({
  flow,
  state: { couponCode, busy },
  offer: { plan, period },
}: PaymentProps) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const choose = async () => {
    const choice = await showFormSheet<CouponChoice>(navigator, (close) => (
      <StoreCouponsPage request={{ planId: plan.id, period, couponCode }} onChosen={close} />
    ))
    // Leaving the sheet without a choice changes nothing. A choice whose code is null does get
    // through, and removes the coupon; that is why the code comes wrapped in an object.
    if (choice) await flow.chooseCoupon(choice.code)
  }
  return (
    <button
      type="button"
      className="store-coupon-entry pressable ink"
      disabled={busy}
      onClick={() => void choose()}
    >
      <span>{texts.storeCoupon}</span> <small>{couponCode ?? texts.storeCouponInput}</small>
      <GlyphIcon glyph={Glyphs.chevron} size={14} color="var(--on-surface-variant)" />
    </button>
  )
}
