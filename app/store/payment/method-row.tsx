/*
 * Shows the selected payment method with its fee, and lets the person replace it in a sheet. The
 * row and the sheet's entries take their content from the same helper, so a method reads the same
 * in both. A choice isn't kept here: it goes to the flow, and comes back as the new `method` in
 * the state.
 */
import { SelectionCheck } from '../../../kit/controls/selection-mark.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StorePaymentBody } from '../bill/body.tsx'
import { formatStoreOrderPrice } from '../records/money.ts'
import { handlingFeeInCents, type PlatformPaymentMethod } from '../records/payment-method.ts'
import { MethodIcon } from './method-icon.tsx'
import type { PaymentProps } from './props.ts'
import { boundId, type PaymentState } from './state.ts'

/** The row of the selected payment method. It opens the choice of methods, unless the order is bound to this one. */
export function ChosenMethod({ flow, state }: PaymentProps) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const { method, methods, busy, openingLink } = state
  // The hooks above must run before this return. `OrderCard` offers a retry for a missing method
  // as long as there is no checkout.
  if (method === null) return null
  const row = (each: PlatformPaymentMethod) => ({
    leading: <MethodIcon icon={each.icon} />,
    title: each.name,
    subtitle: methodFeeText(each, state, texts),
  })
  const choose = async () => {
    // The sheet answers with the method given to `close`. Its list and its mark belong to the
    // render in which the row was tapped, so they don't follow later changes of the state.
    const chosen = await showFormSheet<PlatformPaymentMethod>(navigator, (close) => (
      <Scaffold title={texts.storePaymentMethod}>
        <StorePaymentBody>
          <SimpleSection>
            {methods?.map((each) => (
              <ListItem
                key={each.id}
                {...row(each)}
                selected={each.id === method.id}
                trailing={each.id === method.id && <SelectionCheck />}
                onTap={() => close(each)}
              />
            ))}
          </SimpleSection>
        </StorePaymentBody>
      </Scaffold>
    ))
    // A sheet that is closed without a choice leaves the selection as it was.
    if (chosen) flow.chooseMethod(chosen)
  }
  // Once the order is bound to a method, the row only informs: it loses both its chevron and its
  // tap. The same holds while an action runs or the payment link is being opened, so that the
  // method can't change underneath them.
  const isFree = boundId(state) === null && !busy && !openingLink
  return (
    <ListItem
      {...row(method)}
      trailing={
        <>
          <SelectionCheck />
          {isFree && <GlyphIcon glyph={Glyphs.chevron} size={14} />}
        </>
      }
      onTap={isFree ? () => void choose() : undefined}
    />
  )
}

function methodFeeText(
  method: PlatformPaymentMethod,
  { order, quote }: PaymentState,
  texts: AppLocalizations,
): string {
  // For the method that the order is bound to, the order's own amount counts. The other rows show
  // an estimate from the method's rates.
  if (order?.paymentId === method.id)
    return texts.storeConfirmedHandlingFee(formatStoreOrderPrice(order.handlingAmount))
  const { handlingFeePercent: percent, handlingFeeFixed: fixed } = method
  // A part that is zero or null drops out. A percentage of 2 alone gives "2%"; with a fixed fee,
  // the two are joined by " + ".
  const parts = [percent && `${percent}%`, fixed && formatStoreOrderPrice(fixed)].filter(Boolean)
  if (parts.length === 0) return texts.storeNoHandlingFee
  // Without a quote there is no price to take a percentage of, so the amount reads as zero while
  // the rates are still shown.
  const fee = quote ? handlingFeeInCents(method, quote.totalAmount) : 0
  return texts.storeHandlingFeeDetails(formatStoreOrderPrice(fee), parts.join(' + '))
}
