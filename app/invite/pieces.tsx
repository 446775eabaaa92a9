import type { ReactNode } from 'react'
import { useSameAccount } from '../account/session/use-same-account.ts'
import { InlineMessage } from '../elements/messages/inline-message.tsx'
import { SimplePageBody } from '../elements/pages/page.tsx'
import { copyText } from '../elements/sharing.ts'
import type { Access } from '../state/container/scope.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { inviteDurationParts } from './duration.ts'
import '../elements/text.css'
import './pieces.css'

/** A duration whose unit is smaller than its number. */
export function InviteDurationText({ days }: { days: number }) {
  const { count, unit } = inviteDurationParts(useAppLocalizations(), days)
  return (
    <span className="duration one-line">
      {count} <small>{unit}</small>
    </span>
  )
}

/** The number in front of a list item. It is hidden from screen readers, which number an `<ol>` themselves. */
export function InviteNumberMark({ number, diameter }: { number: number; diameter: number }) {
  return (
    <span className="number-mark" style={{ width: `${diameter / 16}rem` }} aria-hidden="true">
      {number}
    </span>
  )
}

/** Figures side by side, with their labels. */
export function InviteFigures({ figures }: { figures: readonly (readonly [string, ReactNode])[] }) {
  return (
    <dl className="figures equals">
      {figures.map(([name, figure], index) => (
        <div key={index}>
          <dt className="caption">{name}</dt>
          <dd>{figure}</dd>
        </div>
      ))}
    </dl>
  )
}

/** Hides the content of a page when the session changes, because it contains the former account's overview. */
export function WhileSignedIn({ children }: { children: ReactNode }) {
  const texts = useAppLocalizations()
  if (useSameAccount()) return children
  return (
    <SimplePageBody>
      <InlineMessage level="error" message={texts.platformSessionInvalid} />
    </SimplePageBody>
  )
}

export const copyInviteText = (access: Pick<Access, 'read'>, text: string) =>
  copyText(access, text, { level: 'info' })
