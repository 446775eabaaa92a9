/*
 * Gives the store's pages one frame for a request: it waits, shows a failure with a way to retry,
 * or hands the answer to its children. Each page makes its own pair of providers, a counter and a
 * question that watches it, so raising the counter sends the request again. A change of session
 * outranks whatever the request has brought.
 */
import { type ReactNode, useState } from 'react'
import { announced } from '../../../kit/status/live-region.tsx'
import { useSameAccount } from '../../account/session/use-same-account.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import { hold, load } from '../../state/container/provide.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { StorePaymentBody } from '../bill/body.tsx'
import { StorePaymentButton } from '../bill/button.tsx'
import { type PlatformPurchase, platformPurchaseProvider } from '../purchase.ts'

/**
 * An Answer must not be undefined, because the page takes that value to mean that nothing has
 * arrived yet and would go on waiting.
 */
interface RequestPageProps<Answer> {
  title: string
  /** Whether the page has no controls. */
  onlyText?: boolean
  ask: (purchase: PlatformPurchase) => Promise<Answer>
  children: (answer: Answer, askAgain: () => void) => ReactNode
}

/** A page that shows the answer to a request, or Retry. When the session changes, the answer is hidden. */
export function RequestPage<Answer>({ title, onlyText, ask, children }: RequestPageProps<Answer>) {
  const texts = useAppLocalizations()
  const isSameAccount = useSameAccount()
  const { notifier } = useContainer()
  // The state initializer runs once per mounted page, so the providers survive rendering. It also
  // means that the first `ask` is the one used from then on: a later one with another trade number
  // would be ignored.
  const [{ times, question }] = useState(() => {
    const times = hold(1, { keepAlive: false })
    const question = load(({ watch, notifier }) => {
      watch(times)
      return ask(notifier(platformPurchaseProvider))
    })
    return { times, question }
  })
  const answer = useProvider(question)
  // Raising the counter from 1 to 2 makes the question load again. After a change of session it
  // does nothing, so that a page of the former account doesn't ask on behalf of the new one.
  const askAgain = () => isSameAccount && notifier(times).update((count) => count + 1)
  // The order of the cases matters: a failure is looked at before the value, so a repeated request
  // that fails shows the error even if an earlier answer is there.
  return (
    <Scaffold title={title}>
      <StorePaymentBody onlyText={onlyText}>
        {!isSameAccount ? (
          <p ref={announced} className="hint">
            {texts.platformSessionInvalid}
          </p>
        ) : answer.status === 'failed' ? (
          <>
            <InlineMessage level="error" message={userFacingErrorMessage(answer.error, texts)} />
            <StorePaymentButton label={texts.retry} onPressed={askAgain} />
          </>
        ) : answer.value === undefined ? (
          <Waiting />
        ) : (
          // Also while it asks again, so that a person who comes back to a list finds their place.
          children(answer.value, askAgain)
        )}
      </StorePaymentBody>
    </Scaffold>
  )
}
