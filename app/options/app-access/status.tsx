/*
 * Shows one line about the selection with a matching control: a button that remedies what is
 * lacking, or else the number of selected apps. Settings and permission are watched here, and the
 * remedies go to the unsaved selection or to the visit, whose new state then changes the line.
 */
import type { ReactNode } from 'react'
import { TonalButton } from '../../../kit/controls/tonal-button.tsx'
import { TonalChip } from '../../../kit/controls/tonal-chip.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { accessSettingsProvider, selectedCountProvider } from './rows.ts'
import { accessControlStateProvider } from './state.ts'
import { accessVisitProvider } from './visit.ts'

/** Explains the effect of the selection, or why it has none. */
export function AccessStatus() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { enable, mode } = useProvider(accessSettingsProvider)
  const isGranted = useProvider(accessVisitProvider, (visit) => visit.isGranted)
  // Gives a `Status` like the final return does, so React keeps the same paragraph and only its
  // text changes, which lets the live region announce it.
  const lack = (text: string, remedy: string, onClick: () => void) => (
    <Status glyph={AppGlyphs.notice} text={text}>
      <TonalButton size="compact" onClick={onClick}>
        {remedy}
      </TonalButton>
    </Status>
  )
  // Unsaved like any other edit: the page will offer to save it.
  const turnOn = () => notifier(accessControlStateProvider).change({ enable: true })
  const authorize = () => void notifier(accessVisitProvider).authorize()
  // Being turned off comes first, as the permission matters little while the selection has no
  // effect.
  if (!enable) return lack(texts.accessControlDisabledDesc, texts.turnOn, turnOn)
  // Reached while some apps are known. With none, the page shows its full request for permission
  // instead of this bar.
  if (!isGranted) return lack(texts.installedAppsPermissionRequired, texts.authorize, authorize)
  const meaning =
    mode === 'acceptSelected' ? texts.accessControlAllowDesc : texts.accessControlNotAllowDesc
  return (
    <Status glyph={AppGlyphs.appList} text={meaning}>
      <SelectedCount />
    </Status>
  )
}

/**
 * The button in `children` can vanish when pressed, so the bar takes care to keep the focus
 * within.
 */
function Status({ glyph, text, children }: { glyph: Glyph; text: string; children: ReactNode }) {
  return (
    <div className="access-status" ref={keepFocusWithin}>
      <GlyphIcon glyph={glyph} size={20} />
      <p ref={announced}>{text}</p>
      {children}
    </div>
  )
}

/**
 * Watches the count in a component of its own, so a pressed row updates this chip and not the
 * whole bar.
 */
function SelectedCount() {
  const texts = useAppLocalizations()
  return (
    <TonalChip
      label={texts.accessControlSelectedCount(useProvider(selectedCountProvider))}
      color="var(--level-raised)"
      labelColor="var(--on-surface)"
    />
  )
}
