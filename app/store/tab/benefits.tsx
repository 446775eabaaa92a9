/*
 * Shows what a plan offers. If both traffic and device limit are known, there are three metrics,
 * with the caption of the traffic telling when it is reset; otherwise the lines of the plan's
 * description are listed.
 */
import { formatCount } from '../../common/text.ts'
import type { PlainTextKey } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { PlatformPlan } from '../records/plan.ts'
import './benefits.css'

/** A plan's benefits: traffic, devices and speed as numbers or, if they are unknown, the plan's description. */
export function StorePlanBenefits({
  plan,
  sameBenefits,
}: {
  plan: PlatformPlan
  sameBenefits: boolean
}) {
  const texts = useAppLocalizations()
  const { name, benefits, transferEnable, deviceLimit, speedLimit, resetTrafficMethod } = plan
  const title = texts.storeBenefitsTitle(name)
  // A limit that is null, zero or negative counts as unlimited and becomes a word without a unit:
  // 3 devices give 3 with the unit, 0 gives the word alone.
  const limit = (most: number | null, unit: string, unlimited: string) =>
    most !== null && most > 0 ? { value: most, unit } : { value: unlimited }
  // An unknown speed doesn't lead to the description, it reads as unlimited. A reset method that
  // is null or beyond the table finds no caption, so the general one for a quota is used.
  return (
    <section className="store-benefits" aria-label={title}>
      <header>
        <h2>{title}</h2>
        {sameBenefits && <small>{texts.storeSameBenefits}</small>}
      </header>
      {transferEnable !== null && deviceLimit !== null ? (
        <ul className="metrics">
          <Metric
            value={transferEnable}
            unit="GB"
            caption={texts[trafficCaptions[resetTrafficMethod ?? -1] ?? 'storeTrafficQuota']}
          />
          <Metric
            {...limit(deviceLimit, texts.storeDeviceUnit, texts.platformDeviceUnlimited)}
            caption={texts.storeDevicesCaption}
          />
          <Metric
            {...limit(speedLimit, 'Mbps', texts.storeUnlimitedSpeed)}
            caption={texts.storeSpeedCaption}
          />
        </ul>
      ) : (
        <ul className="lines">
          {benefits.map((line, index) => (
            <li key={index}>{line}</li>
          ))}
        </ul>
      )}
    </section>
  )
}

/** The captions by `resetTrafficMethod`. */
const trafficCaptions: readonly PlainTextKey[] = [
  'storeTrafficFirstDayMonth',
  'storeTrafficMonthly',
  'storeTrafficNever',
  'storeTrafficFirstDayYear',
  'storeTrafficYearly',
  'storeTrafficDaily',
]

function Metric({
  value,
  unit,
  caption,
}: {
  value: number | string
  /**
   * Left out when the value is a word. `data-is-word` is then "true", otherwise "false": React
   * writes the attribute in both cases, so styles have to compare its value.
   */
  unit?: string
  caption: string
}) {
  return (
    <li>
      <p>
        <b data-is-word={!unit}>{typeof value === 'number' ? formatCount(value) : value}</b> {unit}
      </p>
      <small>{caption}</small>
    </li>
  )
}
