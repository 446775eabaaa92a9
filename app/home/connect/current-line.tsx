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

/** The line that the person has chosen, also while the core has told of none; null where there is none. */
const chosenLineProvider = derive(({ watch }) => {
  const group = watch(simpleCurrentGroupProvider)
  if (group) return watch(selectedProxyNameProvider(group.name))
  const selected = watch(selectedMapProvider)
  const groupName = watch(currentProfileProvider)?.currentGroupName
  return selected.get(groupName ?? '') ?? selected.values().next().value ?? null
})

/** Whether the lines in use are those of the person's plan. A connection that goes on while that is unknown has them. */
const hasPlanLinesProvider = derive(({ watch }) => {
  if (!isActive(watch(simpleAccountProvider))) return watch(hasConnectionToShowProvider)
  const id = watch(platformProfileIdProvider)
  return id !== null && watch(currentProfileProvider)?.id === id
})

/** The line as it is shown; null where none carries the traffic of the person's plan. */
const currentLineProvider = derive(({ watch }) => {
  const name = watch(chosenLineProvider)
  const isDirect = watch(patchClashConfigProvider).mode === 'direct'
  if (name === null || isDirect || !watch(hasPlanLinesProvider)) return null
  const listedLines = watch(listedLinesProvider)
  const listed = listedLines.get(name)
  const { kind, relayLabel } = simpleLineRoute(name, listed)
  const detail = relayLabel ?? (kind === null ? simpleLineName(name).detail : null)
  // A group that chooses by itself leads to another line at any time.
  const behind = getGroup(watch(groupsProvider), name)?.now
  return {
    name,
    title: [simpleLineLabel(name, listed), detail].filter(Boolean).join(' · '),
    countryCode: lineCountryCode(name, listed),
    rate: simpleLineRate(listed ?? listedLines.get(behind ?? '')),
  }
})

/** Where the traffic goes through. It leads to the other lines. */
export function CurrentLine() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const id = useId()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  const hasPlanLines = useProvider(hasPlanLinesProvider)
  const lacksLines = useProvider(lacksLinesProvider)
  const testUrl = useProvider(simpleCurrentGroupProvider, (group) => group?.testUrl ?? null)
  const account = useProvider(simpleAccountProvider)
  const line = useProvider(currentLineProvider)

  const title = () => {
    if (line) return line.title
    if (!hasPlanLines) return texts.simpleNoAvailableLine
    if (mode === 'direct') return texts.simpleDirect
    return lacksLines ? texts.simpleNoAvailableLine : texts.simpleLinesAfterConnect
  }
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
        <span id={`${id}-line`} className="texts">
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
