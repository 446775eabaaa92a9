import { type ReactNode, use, useState } from 'react'
import { RouteContext } from '../routes/route-context.ts'
import { EmptyIllustration } from './empty-illustration.tsx'
import type { Illustration } from './illustration.ts'
import { announced } from './live-region.tsx'
import './null-status.css'

interface NullStatusProps {
  illustration: Illustration
  title: string
  message?: string
  /** Usually a button. */
  action?: ReactNode
}

/** What a page or list shows when it has nothing to show, or could not get it. Its parts come in one after another. */
export function NullStatus({ illustration, title, message, action }: NullStatusProps) {
  const route = use(RouteContext)?.route
  // No entrance animation while the page itself is still opening.
  const [enters] = useState(() => route?.isSettled ?? true)
  return (
    <div className="null-status" data-enters={enters}>
      <div>
        <EmptyIllustration illustration={illustration} enters={enters} />
        <h2 ref={announced}>{title}</h2>
        {message && <p ref={announced}>{message}</p>}
        {action && <div className="action">{action}</div>}
      </div>
    </div>
  )
}
