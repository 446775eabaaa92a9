/*
 * Draws one offer as a row with its period, tags and price. Picking it calls `onSelected` and
 * changes nothing here, since the parent holds the choice and passes `selected` back. A restricted
 * offer can't be picked, but its notice button opens a dialog with the reason.
 */
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { planPeriodLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { formatPlatformPrice, formatStoreOrderPrice, shareOf } from '../records/money.ts'
import type { StoreOffer } from './offers.ts'
import '../../../kit/controls/press/press.css'
import './period-choice.css'

/**
 * The shared name makes the browser treat the rows as one group, in which a single one can be
 * checked.
 */
interface StorePeriodChoiceProps {
  /** The `name` of the radio buttons, which is the same for all periods. */
  group: string
  offer: StoreOffer
  selected: boolean
  /**
   * Set when another offer of the tier has the same period, as the period alone wouldn't tell them
   * apart.
   */
  showPlanName: boolean
  bestValue: boolean
  onSelected: () => void
}

/** A radio button for a period with its price. A restricted one is disabled, and has a button that explains why. */
export function StorePeriodChoice(props: StorePeriodChoiceProps) {
  const { group, offer, selected, showPlanName, bestValue, onSelected } = props
  const { plan, period, months, price, restricted } = offer
  const texts = useAppLocalizations()
  const { read } = useContainer()
  // The best value goes before the tag for the quarter, so a row has one tag at most. For other
  // periods this is false, and no tag is drawn.
  const tag = bestValue ? texts.storeBestValue : period === 'quarter' && texts.storeMostPopular
  const explain = () =>
    void read(dialogsProvider).showAlert(texts.storeRestricted, { title: texts.storeSelectPeriod })
  // Several months also show their share per month: 24,000 cents for 12 months come to 2000. A
  // single month has nothing to divide and gets a plain text.
  return (
    <label className={`store-period-choice ${restricted ? 'restricted' : 'pressable ink'}`}>
      <input
        type="radio"
        name={group}
        checked={selected}
        disabled={restricted}
        onChange={onSelected}
      />
      <span className="name">
        <span>{planPeriodLabel(period, texts)}</span>
        {tag && <span className="tag">{tag}</span>}
        {showPlanName && <small>{plan.name}</small>}
      </span>
      {restricted && (
        <IconButton tooltip={texts.storeRestricted} onClick={explain}>
          <GlyphIcon glyph={AppGlyphs.notice} size={20} />
        </IconButton>
      )}
      <span className="price">
        <b>{formatPlatformPrice(price)}</b>
        <span>
          {months === 1
            ? texts.storePayMonthly
            : texts.storeMonthlyEquivalent(formatStoreOrderPrice(shareOf(price, months)))}
        </span>
      </span>
    </label>
  )
}
