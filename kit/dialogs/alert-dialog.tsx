import type { ReactNode, RefCallback } from 'react'
import { followSizes } from '../common/follow-sizes.ts'
import { makeElastic } from '../controls/press/elastic-press.ts'
import { useRoute } from '../routes/route-context.ts'
import { AlertActions } from './alert-actions.tsx'
import { AlertGlass } from './alert-glass.tsx'
import './alert-dialog.css'

interface AlertDialogProps {
  title: string
  /** Buttons, the one that agrees last. */
  actions?: ReactNode
  /** Whether agreeing destroys something. */
  destructive?: boolean
  children?: ReactNode
}

/** Asks or tells a person something. `showFloatingDialog` shows it. */
export function AlertDialog({ title, actions, destructive, children }: AlertDialogProps) {
  const { titleId, textId } = useRoute().route
  return (
    <div ref={giveWay} className="surface alert-dialog">
      <AlertGlass />
      <h2 id={titleId}>{title}</h2>
      <div ref={letKeysScroll} id={textId}>
        {children}
      </div>
      {actions && <AlertActions destructive={destructive}>{actions}</AlertActions>}
    </div>
  )
}

const giveWay: RefCallback<HTMLElement> = (card) =>
  makeElastic(card!, { hovers: false, swell: 4, mostPull: 3, pullBeyondBounds: true })

/** Keys scroll only what has the focus, and a text that fits needs none. */
const letKeysScroll: RefCallback<HTMLElement> = (text) =>
  followSizes([text!], () => {
    if (text!.scrollHeight > text!.clientHeight) text!.tabIndex = 0
  })
