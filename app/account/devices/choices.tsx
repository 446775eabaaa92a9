import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { PlatformDevice } from '../../platform/operations/devices.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { deviceName, joinDetails } from './labels.ts'
import './name.css'

interface DeviceChoicesProps {
  title: string
  devices: readonly PlatformDevice[]
  detailsOf: (device: PlatformDevice) => readonly string[]
  /** The ids of the selected devices, in the order of selection. */
  selected: readonly bigint[]
  /** Without this callback, the selection is read-only. */
  onChange?: (selected: readonly bigint[]) => void
}

/** A list of an account's devices with checkboxes, to choose which of them to sign out for a new one. */
export function DeviceChoices({
  title,
  devices,
  detailsOf,
  selected,
  onChange,
}: DeviceChoicesProps) {
  const texts = useAppLocalizations()
  const toggled = (id: bigint) =>
    selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id]
  return (
    <SimpleSection title={title}>
      {devices.map((device) => (
        <ListItem.checkbox
          key={`${device.id}`}
          leading={AppGlyphs.devices}
          title={
            <span className="device-title">
              <span className="device-line">{deviceName(device, texts)}</span>{' '}
              {device.current && <small data-accent>{texts.platformDeviceCurrent}</small>}
            </span>
          }
          subtitle={joinDetails(detailsOf(device))}
          value={selected.includes(device.id)}
          onChanged={onChange && (() => onChange(toggled(device.id)))}
        />
      ))}
    </SimpleSection>
  )
}
