/*
 * Lets a person type a coupon or do without one, and hands the choice back once a price preview
 * with it has succeeded. Both ways go through `select`, which sends the order request with the new
 * code, so the service judges the coupon for this very plan and period. A failure stays on the
 * page as the field's error, and the form gives way to a notice when the session has changed.
 */
import { type FormEvent, useId, useState } from 'react'
import { SelectionCheck } from '../../../kit/controls/selection-mark.tsx'
import { TextField } from '../../../kit/input/text-field.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { sessionProvider } from '../../account/session/signed-in.ts'
import { useSameAccount } from '../../account/session/use-same-account.ts'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { StorePaymentBody } from '../bill/body.tsx'
import { StorePaymentButton } from '../bill/button.tsx'
import { platformPurchaseProvider } from '../purchase.ts'
import type { OrderRequest } from '../records/quote.ts'

export interface CouponChoice {
  /** Null to remove the coupon. */
  readonly code: string | null
}

/** The page to set or remove an order's coupon. It closes once the service has accepted the change. */
export function StoreCouponsPage({
  request,
  onChosen,
}: {
  /**
   * The order as it stands, with the coupon that is set now. It is copied with another code for
   * the preview and never changed.
   */
  request: OrderRequest
  onChosen: (choice: CouponChoice) => void
}) {
  const texts = useAppLocalizations()
  const hintId = useId()
  const { read, notifier } = useContainer()
  const isSameAccount = useSameAccount()
  const [typed, setTyped] = useState(request.couponCode ?? '')
  const [error, setError] = useState<string>()
  const [validating, setValidating] = useState(false)
  // Spaces around a pasted code are dropped for the request and for the test of emptiness, but
  // stay in the field, so that the text doesn't jump while somebody types.
  const code = typed.trim()

  // Null passes the guard and asks for the price without a coupon, while an empty text is turned
  // away: ' ' is trimmed to '' and sends nothing. Enter in the field gets here even if the button
  // is disabled.
  const select = async (code: string | null) => {
    if (validating || code === '') return
    // The session is remembered before the request, because the account may change while it is
    // under way. An answer for the former session must not choose a coupon for the new one.
    const session = read(sessionProvider)
    setValidating(true)
    setError(undefined)
    try {
      await notifier(platformPurchaseProvider).preview({ ...request, couponCode: code })
      // A preview that succeeds is the proof that the coupon is accepted. Its price isn't used
      // here, since the flow asks for its own after the choice.
      if (session === read(sessionProvider)) onChosen({ code })
    } catch (failure) {
      setError(userFacingErrorMessage(failure, texts))
    }
    // Reached after success and failure alike. Otherwise the field would stay read-only after an
    // error, and the person couldn't correct the code.
    setValidating(false)
  }
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page again.
    event.preventDefault()
    void select(code)
  }
  // The error belongs to the code that was sent, so it goes with the first change to the text.
  const edit = (text: string) => {
    setTyped(text)
    setError(undefined)
  }
  // The mark follows the coupon that the order has, not the text in the field: typing a code
  // doesn't take it away from the row for no coupon.
  const hasNone = request.couponCode === null
  return (
    <Scaffold title={texts.storeCoupon}>
      <StorePaymentBody>
        {isSameAccount ? (
          <form className="stack" onSubmit={submit}>
            <SimpleSection>
              <ListItem
                title={texts.storeCouponNone}
                selected={hasNone}
                trailing={hasNone && <SelectionCheck />}
                onTap={() => void select(null)}
              />
            </SimpleSection>
            <small aria-hidden="true">{texts.storeCouponInput}</small>
            <div className="filled-input-theme">
              <TextField
                aria-label={texts.storeCouponInput}
                aria-describedby={hintId}
                placeholder={texts.storeCouponInput}
                autoFocus
                autoComplete="off"
                autoCapitalize="none"
                spellCheck={false}
                readOnly={validating}
                errorText={error}
                value={typed}
                onChange={edit}
              />
            </div>
            <StorePaymentButton
              look="secondary"
              label={texts.storeCouponApply}
              enabled={code !== ''}
              loading={validating}
              onPressed={() => select(code)}
            />
            <small id={hintId}>{texts.storeCouponSingleHint}</small>
          </form>
        ) : (
          <p ref={announced} className="hint">
            {texts.platformSessionInvalid}
          </p>
        )}
      </StorePaymentBody>
    </Scaffold>
  )
}
