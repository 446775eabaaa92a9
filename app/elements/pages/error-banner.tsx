import { useState } from 'react'
import { InlineMessage } from '../messages/inline-message.tsx'
import './error-banner.css'

/** Shows why a form can't be saved. It expands and collapses with a transition. */
export function ErrorBanner({ message }: { message?: string | null }) {
  // The text stays during the collapsing transition.
  const [latest, setLatest] = useState(message)
  if (message && message !== latest) setLatest(message)
  return (
    <div className="error-banner" aria-hidden={!message}>
      <div>
        {latest && <InlineMessage key={message && 'told'} level="error" message={latest} />}
      </div>
    </div>
  )
}
