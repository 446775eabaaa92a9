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

/** A duration as a figure: its number in the font of the place, and the unit smaller. */
export function InviteDurationText({ days }: { days: number }) {
  const { count, unit } = inviteDurationParts(useAppLocalizations(), days)
  return (
    <span className="duration one-line">
      {count} <small>{unit}</small>
    </span>
  )
}

/** Stands before an item of a numbered list, which tells the number to those who can't see it. */
export function InviteNumberMark({ number, diameter }: { number: number; diameter: number }) {
  return (
    <span className="number-mark" style={{ width: `${diameter / 16}rem` }} aria-hidden="true">
      {number}
    </span>
  )
}

/** Results side by side, each over its name. */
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

/** Holds the body of a page that was given one account's overview, which the next must not see. */
export function WhileSignedIn({ children }: { children: ReactNode }) {
  const texts = useAppLocalizations()
  if (useSameAccount()) return children
  return (
    <SimplePageBody>
      <InlineMessage level="error" message={texts.platformSessionInvalid} />
    </SimplePageBody>
  )
}

export const copyInviteText = (reach: Pick<Access, 'read'>, text: string) =>
  copyText(reach, text, { level: 'info' })
