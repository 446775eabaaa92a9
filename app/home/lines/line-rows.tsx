/*
 * Renders selectable, automatic and locked lines as rows with one common card layout. Each kind
 * reads the state it needs from providers and hands icon, texts, tags and trailing content to that
 * layout. A tap on a selectable or automatic row selects that member in the group. A tap on a
 * locked row asks first and then opens the store, or does nothing if no plan is known.
 */
import { type ReactNode, useEffect, useId, useRef } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { SelectionBadge } from '../../../kit/controls/selection-mark.tsx'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { listedLinesProvider, platformLinesProvider } from '../../account/plan/lines.ts'
import { getGroup } from '../../core/groups/group.ts'
import { isComputedSelected } from '../../core/groups/group-type.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { SimpleIcon } from '../../elements/rows/row-icon.tsx'
import { groupsProvider, proxyNameProvider, selectedProxyNameProvider } from '../../lines/groups.ts'
import { selectGroupProxy } from '../../lines/select-group-proxy.ts'
import { type PlatformLinePlan, renews, showsTag } from '../../platform/operations/line-catalog.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { openSimpleStore } from '../../store/open-store.tsx'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { LineDelay } from './line-delay.tsx'
import { type LineRoute, simpleLineLabel, simpleLineRate } from './line-name.ts'
import type { LineGroup, SimpleLine } from './shown-lines.ts'
import '../../elements/text.css'
import './line-rows.css'

/** The row of a line that the person can select. */
export function SimpleLineRow({ group, line }: { group: LineGroup; line: SimpleLine }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { name, listed, countryCode, label, route, detail } = line
  // Comparing inside the selector reduces the group's state to a boolean for this row, which
  // concerns the highlight. The pin below depends on a different provider, so a row can be
  // highlighted without being pinned.
  const isSelected = useProvider(selectedProxyNameProvider(group.name), (now) => now === name)
  // While the catalog is null, the tag is left out, because `showsTag` needs both the catalog and
  // the line's entry.
  const catalog = useProvider(platformLinesProvider)
  // The pin needs this match and a group type for which `isComputedSelected` holds. In other
  // groups the highlight alone marks the line.
  const isChoice = useProvider(proxyNameProvider(group.name), (choice) => choice === name)
  const choose = () => selectGroupProxy(container, group, name)
  return (
    <LineRow
      icon={<SimpleIcon glyph={AppGlyphs.globe} countryCode={countryCode} accent={isSelected} />}
      isSelected={isSelected}
      label={label}
      relayLabel={route.relayLabel}
      detail={detail}
      tags={[
        catalog && listed && showsTag(catalog, listed) ? listed.tag : null,
        routeLabel(route, texts),
        simpleLineRate(listed),
      ]}
      trailing={
        <>
          {isChoice && isComputedSelected(group.type) && (
            <Tooltip message={texts.preferred} above>
              <span className="pin" role="img" aria-label={texts.preferred} onClick={choose}>
                <GlyphIcon glyph={AppGlyphs.pin} size={16} />
              </span>
            </Tooltip>
          )}
          <LineDelay line={name} testUrl={group.testUrl} compact />
        </>
      }
      onTap={choose}
    />
  )
}

/** The row for the automatic selection, a member of the group that always uses the fastest line. */
export function SimpleAutoLineRow({ group, name }: { group: LineGroup; name: string }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const isSelected = useProvider(selectedProxyNameProvider(group.name), (now) => now === name)
  // The automatic member is itself a group, and its `now` is the line it currently uses. Without
  // one, the row shows the general description and no delay.
  const current = useProvider(groupsProvider, (groups) => getGroup(groups, name)?.now)
  // The entry belongs to the line in use, not to the automatic group, so label and rate change
  // with that line. For a line without an entry, the label comes from its name: "🇯🇵 Tokyo" is
  // shown as "Tokyo".
  const listed = useProvider(listedLinesProvider, (lines) => lines.get(current ?? ''))
  return (
    <LineRow
      icon={<SimpleIcon glyph={AppGlyphs.bolt} accent={isSelected} />}
      isSelected={isSelected}
      label={texts.simpleAutoSelectRecommended}
      detail={
        current
          ? texts.simpleAutoSelectCurrent(simpleLineLabel(current, listed))
          : texts.simpleAutoSelectDescription
      }
      tags={[simpleLineRate(listed)]}
      trailing={current && <LineDelay line={current} testUrl={group.testUrl} compact />}
      onTap={() => selectGroupProxy(container, group, name)}
    />
  )
}

/** The row of a line that requires another plan. It opens that plan in the store. */
export function SimpleLockedLineRow({ line }: { line: SimpleLine }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  // Tells the code after the dialog whether the row is still mounted. A ref is enough, because
  // nothing is rendered from it.
  const isShown = useRef(false)
  useEffect(() => {
    // Set here and not as the initial value, because React's Strict Mode runs the cleanup and then
    // the effect again in development. A ref that merely started as true would stay false after
    // that.
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  // Without a catalog this is false, so the dialog uses the upgrade texts.
  const isRenewal = useProvider(
    platformLinesProvider,
    (catalog) => catalog !== null && renews(catalog),
  )
  const { listed, countryCode, label, route } = line
  // Without a plan the row gets no tap handler, which makes its card passive. It still shows the
  // entry's tag, or else the general text for locked lines.
  const plan = listed?.unlock

  // Asks with the plan's name and the line's label, such as "Upgrade to Premium to use Oslo". The
  // title doubles as the text of the confirming button, so both name the same action.
  const unlock = async ({ planId, planName }: PlatformLinePlan) => {
    const title = isRenewal ? texts.platformRenewPlan : texts.platformUpgradePlan
    const message = isRenewal ? texts.simpleLineRenewMessage : texts.simpleLineUpgradeMessage
    const options = { title, confirmText: title }
    const agrees = await container
      .read(dialogsProvider)
      .showMessage(message(planName, label), options)
    // The row can disappear while the dialog is open, for example when a new catalog no longer
    // lists the line. The store then stays closed even if the person agreed.
    if (agrees && isShown.current) openSimpleStore(container, planId)
  }
  return (
    <LineRow
      isLocked
      icon={<SimpleIcon glyph={AppGlyphs.globe} countryCode={countryCode} />}
      label={label}
      relayLabel={route.relayLabel}
      tags={[routeLabel(route, texts), simpleLineRate(listed)]}
      trailing={
        <span className="tag">
          <GlyphIcon glyph={AppGlyphs.lock} size={12} />
          <span>{listed?.tag || plan?.tag || texts.simpleLineLocked}</span>
        </span>
      }
      onTap={plan ? () => void unlock(plan) : undefined}
    />
  )
}

/**
 * An unknown route gives null, which the row's layout filters out, so callers can put the result
 * directly among the tags.
 */
function routeLabel({ kind }: LineRoute, texts: AppLocalizations): string | null {
  if (kind === null) return null
  return kind === 'relay' ? texts.simpleLineRelay : texts.simpleLineDirect
}

interface LineRowProps {
  icon: ReactNode
  /**
   * Reaches the card only for rows that aren't locked. A locked row passes undefined instead of
   * false, so it isn't presented as a choice that happens to be off.
   */
  isSelected?: boolean
  isLocked?: boolean
  label: string
  relayLabel?: string | null
  detail?: string | null
  /**
   * Null and empty entries are skipped, so callers list their tags in a fixed order without
   * checking each one.
   */
  tags: readonly (string | null)[]
  trailing?: ReactNode
  /**
   * Left out for a row that can't be pressed. The card is then passive.
   */
  onTap?: () => void
}

/** The common layout of all rows: a card that is a button as a whole. */
function LineRow(props: LineRowProps) {
  const { icon, isSelected = false, isLocked = false, label, relayLabel, detail } = props
  const { tags, trailing, onTap } = props
  const texts = useAppLocalizations()
  // Keeps the ids of the text and trailing elements distinct for each row on the page. The
  // button's accessible name is joined from these two elements, so their ids must match the
  // references.
  const id = useId()
  return (
    <Card
      radius={24}
      className="line-row"
      data-locked={isLocked}
      passive={!onTap}
      selected={isLocked ? undefined : isSelected}
      button={{
        // Apart, or "Hong Kong 2" and "17 ms" would be spoken as "Hong Kong 217 ms".
        'aria-labelledby': `${id}-texts ${id}-trailing`,
        'aria-description': isLocked ? texts.simpleLineLocked : undefined,
      }}
      onPressed={onTap}
    >
      <span className="icon">
        {icon}
        {isSelected && <SelectionBadge />}
      </span>
      <span id={`${id}-texts`} className="texts">
        <span className="heading">
          <span className="label two-lines">
            <b>{label}</b>
            {relayLabel && ` · ${relayLabel}`}
          </span>
          {tags.filter(Boolean).map((tag, index) => (
            <span key={index} className="tag">
              <span>{tag}</span>
            </span>
          ))}
        </span>
        {detail && <small className="two-lines">{detail}</small>}
      </span>
      {trailing && (
        <span id={`${id}-trailing`} className="trailing">
          {trailing}
        </span>
      )}
    </Card>
  )
}
