/*
 * Renders one device as a list row with an icon for its platform, its name and status, its
 * versions and its last activity. It keeps no state of its own. The list says through removingId
 * which removal is running, and a tap on the button goes back to the parent through onRemove. The
 * current device gets a label instead of the button, so it can't be removed from its own row.
 */
import { TextButton } from '../../../kit/controls/button.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { online, PlatformDevice } from '../../platform/operations/devices.ts'
import { serviceNow } from '../../platform/service-clock.ts'
import { getLastUpdateTimeDesc } from '../../texts/last-update-time.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AccountGlyphs } from '../glyphs.ts'
import { deviceName, joinDetails, statusLabel, typeLabel, versionsOf } from './labels.ts'
import './name.css'
import './row.css'

interface DeviceRowProps {
  device: PlatformDevice
  /** The id of the device that is being signed out, in this row or another. */
  removingId: bigint | null
  onRemove: () => void
}

export function DeviceRow({ device, removingId, onRemove }: DeviceRowProps) {
  const texts = useAppLocalizations()
  const name = deviceName(device, texts)
  const { lastActiveAt, platform } = device
  // The age is worked out at render time, so it moves on only when the row renders again. A device
  // without a last activity shows the text for unknown.
  const age = lastActiveAt
    ? getLastUpdateTimeDesc(lastActiveAt, serviceNow(), texts)
    : texts.unknown
  // Only this row shows the spinner, but a running removal disables the button in every row, since
  // revoke() refuses a second one until the first has ended.
  const isRemoving = removingId === device.id
  return (
    <ListItem
      leading={
        <GlyphIcon glyph={platformGlyphs.get(platform) ?? AccountGlyphs.monitor} size={28} />
      }
      title={
        <span className="device-title">
          <span className="device-line">{name}</span>{' '}
          <small data-accent={online(device) || undefined}>{statusLabel(device, texts)}</small>
        </span>
      }
      subtitle={
        <>
          {joinDetails([typeLabel(device, texts), ...versionsOf(device)])}
          <span className="device-age">{texts.platformDeviceLastActive(age)}</span>
        </>
      }
      trailing={
        device.current ? (
          <span className="device-current">{texts.platformDeviceCurrent}</span>
        ) : (
          <TextButton
            className="device-remove"
            aria-label={`${texts.platformDeviceRemove}: ${name}`}
            aria-busy={isRemoving}
            disabled={removingId !== null}
            onClick={onRemove}
          >
            {isRemoving ? <ActivityIndicator size={16} /> : texts.platformDeviceRemove}
          </TextButton>
        )
      }
    />
  )
}

/**
 * Keys must match the platform string exactly, in lower case. A platform that isn't listed falls
 * back to the monitor icon.
 */
const platformGlyphs = new Map<string, Glyph>([
  ['macos', AccountGlyphs.laptop],
  ['android', AccountGlyphs.phone],
  ['ios', AccountGlyphs.phone],
])
