/*
 * Shows what is known about the subdomain being typed, with the general rule below it. `verdictOn`
 * reduces the form's state to one label and tone, or to null when there is nothing to say, and the
 * component adds a spinner or a glyph. The label's tone also goes into `data-tone` for the style
 * sheet.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { TonedLabel } from '../badge.tsx'
import { agentHostOf, isAgentSlugWellFormed } from '../records/slug.ts'
import type { ApplyFormState } from './form.ts'
import './slug-hint.css'

/** The result of checking the subdomain in the field, above the general rule for subdomains. */
export function SlugHint(form: ApplyFormState) {
  const texts = useAppLocalizations()
  // With a null verdict only the paragraph disappears. The `div` with the `announced` ref stays
  // mounted, so later verdicts appear inside an element that is already there.
  const verdict = verdictOn(form, texts)
  // A neutral verdict would get the alert glyph too, but it only occurs while `checking` is true,
  // when the spinner takes the glyph's place.
  const glyph = verdict?.tone === 'success' ? Glyphs.check : AppGlyphs.alert
  return (
    <>
      <div ref={announced}>
        {verdict && (
          <p className="agent-slug-hint" data-tone={verdict.tone}>
            {form.checking ? (
              <ActivityIndicator size={12} />
            ) : (
              <GlyphIcon glyph={glyph} size={13} />
            )}
            {verdict.label}
          </p>
        )}
      </div>
      <p>{texts.agentSlugRule}</p>
    </>
  )
}

/**
 * The order of the tests decides which message wins. An empty field says nothing, and a malformed
 * slug is reported before any state of the check. A running check hides an earlier error or
 * result, and an error hides a result.
 */
function verdictOn(
  { slug, checking, check, checkError }: ApplyFormState,
  texts: AppLocalizations,
): TonedLabel | null {
  if (slug === '') return null
  if (!isAgentSlugWellFormed(slug)) return { label: texts.agentSlugInvalid, tone: 'error' }
  if (checking) return { label: texts.agentSlugChecking, tone: 'neutral' }
  if (checkError !== null) return { label: checkError, tone: 'error' }
  // No check has answered yet and none is running, so there is no verdict either way.
  if (!check) return null
  // A reason means a refusal. For example, `taken` leads to the key `agentSlugTaken`, whose text
  // is shown as an error. A check without a reason falls through to success.
  if (check.reason) return { label: texts[reasons[check.reason]], tone: 'error' }
  return { label: texts.agentSlugAvailable(agentHostOf(slug)), tone: 'success' }
}

/**
 * Maps each reason to a key of the texts, not to a text, since the language is known only at
 * render time. `as const` keeps the values as literal keys, which the typed lookup in `texts`
 * needs.
 */
const reasons = {
  invalid: 'agentSlugInvalid',
  reserved: 'agentSlugReserved',
  taken: 'agentSlugTaken',
  cooldown: 'agentSlugCooldown',
  unknown: 'agentSlugUnavailable',
} as const
