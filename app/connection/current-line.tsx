/*
 * A button that names the line in use, shows its delay or another detail, and opens the page with
 * the other lines. Two derived providers decide what there is to show: one finds the chosen line,
 * the other whether the current profile is the account's and its plan is active. The component
 * combines them with the mode into `line`, and a null `line` switches title, icon and detail to
 * their fallbacks together.
 */
import { useId } from 'react'
import { Tooltip } from '../../kit/controls/tooltip.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { openPage } from '../elements/open-page.ts'
import { SimpleIcon } from '../elements/simple-icon.tsx'
import { catalogLineProvider } from '../lines/account-answers.ts'
import {
  groupsProvider,
  selectedProxyNameProvider,
  simpleCurrentGroupProvider,
} from '../lines/groups.ts'
import { LineDelay } from '../lines/line-delay.tsx'
import { simpleLineCountry, simpleLineName } from '../lines/line-name.ts'
import { accountProfileIdProvider } from '../profiles/account-answers.ts'
import { currentProfileProvider, selectedMapProvider } from '../profiles/current-profile.ts'
import { derive } from '../state/provide.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { simpleModeLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { accountStandingProvider } from './account-answers.ts'
import './current-line.css'

/** The line that the person has chosen, also while the core has told of none; null where there is none. */
const chosenLineProvider = derive(({ watch }) => {
  // The core's own groups come first. The saved selection counts only while there are no groups at
  // all.
  const group = watch(simpleCurrentGroupProvider)
  if (group) return watch(selectedProxyNameProvider(group.name))
  // There are groups, but none is current: a saved name could be one that the core no longer has.
  if (watch(groupsProvider).length > 0) return null
  const selected = watch(selectedMapProvider)
  const groupName = watch(currentProfileProvider)?.currentGroupName
  // With the map Lines → Osaka and the current group "Lines" this gives "Osaka". If the map lacks
  // the current group, its first entry is taken, and an empty map gives null.
  return selected.get(groupName ?? '') ?? selected.values().next().value ?? null
})

/** Whether the lines in use are those of the person's plan. */
const hasPlanLinesProvider = derive(({ watch }) => {
  const id = watch(accountProfileIdProvider)
  const isCurrent = id !== null && watch(currentProfileProvider)?.id === id
  // The standing matters only for the account's own profile; with another profile the result is
  // false, however active the plan is.
  return isCurrent && watch(accountStandingProvider).isActive
})

/** Where the traffic goes through. It leads to the other lines. */
export function CurrentLine() {
  const texts = useAppLocalizations()
  const container = useContainer()
  // The button's `aria-label` replaces its content for screen readers, so the detail has to be
  // tied to it by this id.
  const detailId = useId()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  const hasPlanLines = useProvider(hasPlanLinesProvider)
  const hasGroups = useProvider(groupsProvider, (groups) => groups.length > 0)
  const group = useProvider(simpleCurrentGroupProvider)
  const chosen = useProvider(chosenLineProvider)
  const summary = useProvider(accountStandingProvider).summary(texts)
  // The provider holds a lookup function, which is called here with the line's name.
  const catalogLine = useProvider(catalogLineProvider)(chosen ?? '')
  const isDirect = mode === 'direct'
  // In direct mode traffic passes through no line, so the chosen one is hidden, though it stays
  // selected.
  const line = hasPlanLines && !isDirect ? chosen : null

  const title = () => {
    if (line) {
      const { name, detail } = simpleLineName(line)
      // The catalogue's wording goes before what is parsed from the name. `||` lets an empty relay
      // label give way to the parsed detail, while `??` replaces only a missing display name. The
      // filter drops an empty part, so that "Tokyo" without a detail gets no dangling dot.
      return [catalogLine?.displayName ?? name, catalogLine?.relayLabel || detail]
        .filter(Boolean)
        .join(' · ')
    }
    // Checked before direct mode, so without plan lines the title says that no line is available
    // in any mode.
    if (!hasPlanLines) return texts.simpleNoAvailableLine
    if (isDirect) return texts.simpleDirect
    // Without groups the core hasn't told its lines yet, so the text points to connecting; with
    // groups there is really no line to show.
    return hasGroups ? texts.simpleNoAvailableLine : texts.simpleLinesAfterConnect
  }
  return (
    <Tooltip message={texts.simpleSwitchLine} above>
      <button
        type="button"
        className="current-line pressable ink"
        aria-label={`${texts.simpleCurrentLine}: ${title()}`}
        aria-describedby={detailId}
        onClick={() => openPage('simpleLines', container)}
      >
        <SimpleIcon
          glyph={isDirect ? AppGlyphs.signal : AppGlyphs.globe}
          countryCode={line && (catalogLine?.countryCode ?? simpleLineCountry(line))}
        />
        <span className="texts">
          <b>{title()}</b>
          <span id={detailId} className="detail">
            {line ? (
              <LineDelay line={line} testUrl={group?.testUrl ?? null} />
            ) : hasPlanLines ? (
              simpleModeLabel(mode, texts)
            ) : (
              summary
            )}
          </span>
        </span>
      </button>
    </Tooltip>
  )
}
