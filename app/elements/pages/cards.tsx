/*
 * Wraps each child in a failure boundary of its own, with `CardFailure` as the view for a failed
 * one. The boundary hands that view its retry callback and focus flag.
 */
import { Children, type ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { FailureBoundary, type FailureViewProps } from '../../../kit/status/failure-boundary.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { InlineMessage } from '../messages/inline-message.tsx'
import './cards.css'

/** Independent cards, each with a failure boundary: one that can't be rendered shows a message, and the others stay. */
export function Cards({ children }: { children: ReactNode }) {
  // A fragment counts as a single child here, so cards inside one would share a boundary and fail
  // together.
  return Children.map(children, (card) => (
    <FailureBoundary view={CardFailure}>{card}</FailureBoundary>
  ))
}

function CardFailure({ onRetry, autoFocus }: FailureViewProps) {
  const texts = useAppLocalizations()
  return (
    <Card passive radius={24} className="card-failure">
      <InlineMessage level="error" message={texts.partFailed} />
      <TextButton autoFocus={autoFocus} onClick={onRetry}>
        {texts.retry}
      </TextButton>
    </Card>
  )
}
