import type { ReactNode, RefCallback } from 'react'
import { followSizes } from '../common/follow-sizes.ts'
import { makeElastic } from '../controls/press/elastic-press.ts'
import { useRoute } from '../routes/route-context.ts'
import { AlertActions } from './alert-actions.tsx'
import { AlertGlass } from './alert-glass.tsx'
import './alert-dialog.css'

interface AlertDialogProps {
  title: string
  /** Buttons; the last one confirms. */
  actions?: ReactNode
  /** Whether confirming destroys something. */
  destructive?: boolean
  children?: ReactNode
}

/** An alert or a question. `showFloatingDialog` shows it. */
export function AlertDialog({ title, actions, destructive, children }: AlertDialogProps) {
  const { titleId, textId } = useRoute().route
  return (
    <div ref={makeCardElastic} className="surface alert-dialog">
      <AlertGlass />
      <h2 id={titleId}>{title}</h2>
      <div ref={letKeysScroll} id={textId}>
        {children}
      </div>
      {actions && <AlertActions destructive={destructive}>{actions}</AlertActions>}
    </div>
  )
}

const makeCardElastic: RefCallback<HTMLElement> = (card) =>
  makeElastic(card!, { hovers: false, swell: 4, maxPullPixels: 3, pullBeyondBounds: true })

/** Makes a text that overflows focusable, since keys scroll only a focused element. */
const letKeysScroll: RefCallback<HTMLElement> = (text) =>
  followSizes([text!], () => {
    if (text!.scrollHeight > text!.clientHeight) text!.tabIndex = 0
  })
