import { useState } from 'react'
import { InlineMessage } from '../messages/inline-message.tsx'
import './error-banner.css'

/** Says why a form can't be saved. It grows in and shrinks away, and takes no room without a message. */
export function ErrorBanner({ message }: { message?: string | null }) {
  // The words stay while it shrinks.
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
