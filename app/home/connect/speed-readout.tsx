/*
 * Shows how fast data goes up and down at the moment. `speedProvider` reduces the recorded traffic
 * to its last entry, or to the default while there is no connection, and `SimpleSpeedReadout`
 * passes the two byte counts to one `Speed` each.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { traffic, trafficText } from '../../common/traffic-show.ts'
import { trafficsProvider } from '../../connection/traffic.ts'
import { safeLast, Traffic } from '../../core/reports/traffic.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { derive } from '../../state/container/provide.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { connectionStatusProvider, hasConnectionToShowProvider } from './connection-status.ts'
import './speed-readout.css'

/** The traffic of the last second; zero while disconnected. */
const speedProvider = derive(({ watch }): Traffic => {
  const isConnected = watch(connectionStatusProvider) === 'connected'
  // Returns before the list is read, so an entry left over from an earlier connection can't appear
  // as the current speed.
  if (!isConnected || !watch(hasConnectionToShowProvider)) return Traffic.defaults
  return safeLast(watch(trafficsProvider).list)
})

/** The current upload and download speed. */
export function SimpleSpeedReadout() {
  const texts = useAppLocalizations()
  const { up, down } = useProvider(speedProvider)
  return (
    <dl className="simple-speed-readout">
      <Speed glyph={AppGlyphs.arrowUp} label={texts.upload} bytes={up} />
      <Speed glyph={AppGlyphs.arrowDown} label={texts.download} bytes={down} />
    </dl>
  )
}

/**
 * `bytes` must already cover exactly one second, because '/s' is appended without any conversion.
 * The label is attached to the icon, as no visible word tells the two directions apart.
 */
function Speed({ glyph, label, bytes }: { glyph: Glyph; label: string; bytes: number }) {
  return (
    <div>
      <dt>
        <span role="img" aria-label={label}>
          <GlyphIcon glyph={glyph} size={16} />
        </span>
      </dt>
      <dd>{trafficText(traffic(bytes))}/s</dd>
    </div>
  )
}
