/*
 * Shows the kit's toggling controls, one panel row for each kind, with live state so that they can
 * be tried. The first two switches, the masked switch and the `ActivateBox` row all read and set
 * `on`, so a change in one shows in the others. The checkboxes share `checked` and the chips
 * `sorting` in the same way. Disabled samples have fixed values, so they look the same whatever
 * the state is.
 */
import { useState } from 'react'
import { ActivateBox } from '../../controls/activate-box.tsx'
import { Checkbox } from '../../controls/checkbox.tsx'
import { Chip } from '../../controls/chip.tsx'
import { DisabledMask } from '../../controls/disabled-mask.tsx'
import { SelectionBadge, SelectionCheck } from '../../controls/selection-mark.tsx'
import { Switch } from '../../controls/switch.tsx'
import { TonalChip } from '../../controls/tonal-chip.tsx'
import { Panel, PanelRow } from '../panel.tsx'

/** Switches, checkboxes, chips and marks for what is selected. */
export function Toggles() {
  // Two switches show this as opposites: "Light mode" gets `!on` and negates what it reports, so
  // turning it on calls `setOn(false)`. The chip in `ActivateBox` can only set false, and fades to
  // an opacity of 0.3 then; a switch brings it back.
  const [on, setOn] = useState(true)
  const [checked, setChecked] = useState(true)
  // Holds the name of the selected chip, so selecting "Delay" deselects "Name" without further
  // code. It must equal one of the names in the row's array, or no chip looks selected.
  const [sorting, setSorting] = useState('Name')
  return (
    <Panel>
      <PanelRow name="Switch">
        <Switch aria-label="Dark mode" value={on} onChange={setOn} />
        <Switch aria-label="Light mode" value={!on} onChange={(light) => setOn(!light)} />
        <Switch aria-label="Never" value={false} onChange={setOn} disabled />
      </PanelRow>
      <PanelRow name="Checkbox">
        <Checkbox aria-label="Wi-Fi" value={checked} onChange={setChecked} />
        <Checkbox
          aria-label="Not Wi-Fi"
          value={!checked}
          onChange={(unchecked) => setChecked(!unchecked)}
        />
        <Checkbox aria-label="Always" value onChange={setChecked} disabled />
        <Checkbox aria-label="Never" value={false} onChange={setChecked} disabled />
      </PanelRow>
      <PanelRow name="Chip">
        {['Name', 'Delay', 'Country'].map((name) => (
          <Chip key={name} selected={name === sorting} onClick={() => setSorting(name)}>
            {name}
          </Chip>
        ))}
        <Chip disabled>Price</Chip>
      </PanelRow>
      <PanelRow name="TonalChip">
        <TonalChip
          label="42 ms"
          color="var(--success-container)"
          labelColor="var(--on-success-container)"
        />
        <TonalChip
          label="Trial"
          color="var(--warning-container)"
          labelColor="var(--on-warning-container)"
        />
        <TonalChip
          label="IPv6"
          color="var(--level-raised)"
          labelColor="var(--on-surface-variant)"
        />
      </PanelRow>
      <PanelRow name="DisabledMask">
        <DisabledMask disabled>
          <Switch aria-label="Dark mode" value={on} onChange={setOn} />
        </DisabledMask>
      </PanelRow>
      <PanelRow name="ActivateBox">
        <ActivateBox active={on}>
          <Chip style={{ opacity: on ? 1 : 0.3 }} onClick={() => setOn(false)}>
            Switch off
          </Chip>
        </ActivateBox>
      </PanelRow>
      <PanelRow name="Marks">
        <SelectionCheck />
        <SelectionBadge />
      </PanelRow>
    </Panel>
  )
}
