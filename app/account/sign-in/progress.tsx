import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { PopGuard } from '../../../kit/routes/pop-guard.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { syncStepLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import './progress.css'

interface PlatformAuthProgressProps {
  /** Whether a request of the page is running. */
  busy: boolean
  /** The text for the running request. */
  message: string
  children: ReactNode
}

/** Covers a page while it is busy, and while the account is loaded after the sign-in. */
export function PlatformAuthProgress({ busy, message, children }: PlatformAuthProgressProps) {
  const texts = useAppLocalizations()
  const { session, step } = useProvider(platformAccountProvider)
  const isSignedIn = session !== null && step !== 'signIn'
  const isCovered = busy || (session !== null && step !== null)
  const card = useRef<HTMLDivElement>(null)
  const focused = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    if (isCovered) card.current?.focus()
    else if ([card.current, document.body].includes(document.activeElement as HTMLElement))
      focused.current?.focus()
  }, [isCovered])
  const [lingers, setLingers] = useState(isCovered)
  useEffect(() => {
    // Some screen readers miss where the focus goes if the card that had it is gone at once.
    const timer = setTimeout(setLingers, isCovered ? 0 : 150, isCovered)
    return () => clearTimeout(timer)
  }, [isCovered])
  return (
    <PopGuard guard={isCovered ? () => false : undefined}>
      <div
        className="auth-page"
        inert={isCovered}
        onFocus={({ target }) => {
          focused.current = target
        }}
      >
        {children}
      </div>
      {(isCovered || lingers) && (
        <div className="auth-progress" data-leaving={!isCovered}>
          <Card
            ref={card}
            passive
            radius={28}
            role="group"
            tabIndex={-1}
            aria-label={texts.loading}
          >
            <PebboMascot state="connecting" expression="connecting" size="156px" />
            <span ref={announced}>
              {/* The last step stays while the page closes. */}
              {isSignedIn ? syncStepLabel(step ?? 'lines', texts) : message}
            </span>
          </Card>
        </div>
      )}
    </PopGuard>
  )
}
