/*
 * Offers the membership step as a large action button or, when compact, as a text button with a
 * chevron. Label and action come from the watched provider, so both change with the account.
 */
import { TextButton } from '../../kit/controls/button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { SimpleActionButton } from '../elements/action-button.tsx'
import { useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { membershipStepProvider } from './next-step.ts'
import './membership-action.css'

/** A button for the next step towards a better plan, such as signing in or opening the store. */
export function PlatformMembershipAction({ compact = false }: { compact?: boolean }) {
  const texts = useAppLocalizations()
  const { label, run } = useProvider(membershipStepProvider)
  if (!compact) return <SimpleActionButton primary label={label(texts)} onPressed={run} />
  // `run` is missing while the account is loading. The label stays visible then, but the button is
  // disabled.
  return (
    <TextButton className="membership-action" disabled={!run} onClick={run}>
      {label(texts)}
      <GlyphIcon glyph={Glyphs.chevron} size={14} />
    </TextButton>
  )
}
