/*
 * Shows which line is in use, with its rate and delay, on a button that leads to the list of
 * lines. `chosenLineProvider` finds the name, `hasPlanLinesProvider` decides whether it may be
 * shown, and `currentLineProvider` turns it into texts or null. When that is null, `CurrentLine`
 * works out from the mode, the plan and the available lines what to say instead.
 */
import { useId } from 'react'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { listedLinesProvider } from '../../account/plan/lines.ts'
import { isActive, simpleAccountProvider, summary } from '../../account/plan/presentation.ts'
import { getGroup } from '../../core/groups/group.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { openPage } from '../../elements/pages/open-page.ts'
import { SimpleIcon } from '../../elements/rows/row-icon.tsx'
import {
  groupsProvider,
  selectedProxyNameProvider,
  simpleCurrentGroupProvider,
} from '../../lines/groups.ts'
import { currentProfileProvider, selectedMapProvider } from '../../profiles/current-profile.ts'
import { derive } from '../../state/container/provide.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { simpleModeLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { LineDelay } from '../lines/line-delay.tsx'
import {
  lineCountryCode,
  simpleLineLabel,
  simpleLineName,
  simpleLineRate,
  simpleLineRoute,
} from '../lines/line-name.ts'
import { hasConnectionToShowProvider, lacksLinesProvider } from './connection-status.ts'
import './current-line.css'

/** The selected line's name, from the profile while the core has no groups yet; null without one. */
const chosenLineProvider = derive(({ watch }) => {
  const group = watch(simpleCurrentGroupProvider)
  // Once the core has a group, its answer is final: a null here doesn't fall back to the profile.
  if (group) return watch(selectedProxyNameProvider(group.name))
  const selected = watch(selectedMapProvider)
  const groupName = watch(currentProfileProvider)?.currentGroupName
  // Tries the profile's current group, then the first selection in the map, then null. With the
  // selections A → x and B → y, group B gives y, a group without an entry gives x, and an empty
  // map gives null.
  return selected.get(groupName ?? '') ?? selected.values().next().value ?? null
})

/** Whether the current lines belong to the person's plan. While the plan is unknown, an existing connection counts. */
const hasPlanLinesProvider = derive(({ watch }) => {
  if (!isActive(watch(simpleAccountProvider))) return watch(hasConnectionToShowProvider)
  const id = watch(platformProfileIdProvider)
  // With an active plan, only the platform's own profile counts, so another current profile gives
  // false even while connected.
  return id !== null && watch(currentProfileProvider)?.id === id
})

/** The current line's texts; null in direct mode and without a line of the plan. */
const currentLineProvider = derive(({ watch }) => {
  const name = watch(chosenLineProvider)
  const isDirect = watch(patchClashConfigProvider).mode === 'direct'
  if (name === null || isDirect || !watch(hasPlanLinesProvider)) return null
  const listedLines = watch(listedLinesProvider)
  // Undefined for a name that isn't among the listed lines, such as an automatic group. The texts
  // then have to come from the name alone.
  const listed = listedLines.get(name)
  const { kind, relayLabel } = simpleLineRoute(name, listed)
  // A relay label comes first. The detail within the name is used only for a route of no known
  // kind, so a line with a kind but no relay label has no detail.
  const detail = relayLabel ?? (kind === null ? simpleLineName(name).detail : null)
  // If the selection is an automatic group, this is the line that it currently uses.
  const behind = getGroup(watch(groupsProvider), name)?.now
  // `name` stays the selected one, even for an automatic group, and only the rate is taken from
  // the line behind it. Filtering the title's parts avoids a dangling separator: 'Osaka' without a
  // detail gives 'Osaka', and with the detail 'Relay' it gives 'Osaka · Relay'.
  return {
    name,
    title: [simpleLineLabel(name, listed), detail].filter(Boolean).join(' · '),
    countryCode: lineCountryCode(name, listed),
    rate: simpleLineRate(listed ?? listedLines.get(behind ?? '')),
  }
})

/** A button that shows the current line, and opens the list of lines. */
export function CurrentLine() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const id = useId()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  const hasPlanLines = useProvider(hasPlanLinesProvider)
  const lacksLines = useProvider(lacksLinesProvider)
  // Null while the core has no groups yet, although a line from the profile may already be shown.
  const testUrl = useProvider(simpleCurrentGroupProvider, (group) => group?.testUrl ?? null)
  const account = useProvider(simpleAccountProvider)
  const line = useProvider(currentLineProvider)

  // The order matters, since `line` is null for several reasons. The plan is checked before the
  // mode, so direct mode without lines of the plan reads as no available line. The last case
  // separates having no lines from lines that appear after connecting.
  const title = () => {
    if (line) return line.title
    if (!hasPlanLines) return texts.simpleNoAvailableLine
    if (mode === 'direct') return texts.simpleDirect
    return lacksLines ? texts.simpleNoAvailableLine : texts.simpleLinesAfterConnect
  }
  // The button is named by the hidden label and the line's texts together, as in 'Current line:
  // Osaka'. `aria-labelledby` may refer to hidden elements, so the label is read out without being
  // visible.
  return (
    <Tooltip message={texts.simpleSwitchLine} above>
      <button
        type="button"
        className="current-line pressable ink"
        aria-labelledby={`${id}-label ${id}-line`}
        onClick={() => openPage('simpleLines', container)}
      >
        <SimpleIcon
          glyph={mode === 'direct' ? AppGlyphs.signal : AppGlyphs.globe}
          countryCode={line?.countryCode}
        />
        <span id={`${id}-label`} hidden>
          {texts.simpleCurrentLine}:
        </span>
        <span id={`${id}-line`} className={line ? 'texts named' : 'texts'}>
          <span className="title">
            <b>{title()}</b>
            {line?.rate && <small>{line.rate}</small>}
          </span>
          <span className="detail">
            {line ? (
              <LineDelay line={line.name} testUrl={testUrl} />
            ) : hasPlanLines ? (
              simpleModeLabel(mode, texts)
            ) : (
              summary(account, texts)
            )}
          </span>
        </span>
      </button>
    </Tooltip>
  )
}
