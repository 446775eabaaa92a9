import { useState } from 'react'
import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { Checkbox } from '../../../kit/controls/checkbox.tsx'
import { online } from '../../platform/operations/devices.ts'
import type { PlatformLoginLimit } from '../../platform/operations/sign-in.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { busy, error } from '../session/state.ts'

interface PlatformLoginLimitPanelProps {
  limit: PlatformLoginLimit
  /** The devices that give way. */
  onChosen: (ids: readonly bigint[]) => void
}

/** Lets a person who is signed in on too many devices choose which of them give way to this one. */
export function PlatformLoginLimitPanel({ limit, onChosen }: PlatformLoginLimitPanelProps) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const account = useProvider(platformAccountProvider)
  const isBusy = busy(account)
  const [selected, setSelected] = useState<ReadonlySet<bigint>>(new Set())
  // After another refusal the list may be another one.
  const chosen = limit.devices.map(({ id }) => id).filter((id) => selected.has(id))
  const need = limit.unlimited ? 0 : Math.max(limit.used + 1 - limit.limit, 0)
  const choose = (id: bigint, isChosen: boolean) =>
    setSelected(
      new Set(isChosen ? [...selected, id] : [...selected].filter((other) => other !== id)),
    )
  const message = error(account, texts)
  return (
    <section>
      <h2 ref={focus} tabIndex={-1}>
        {need > 0 ? texts.platformLimitFull : texts.platformLimitAvailable}
      </h2>
      <p>
        {limit.unlimited
          ? texts.platformDeviceUnlimitedHint
          : texts.platformDeviceQuotaUsage(limit.used, limit.limit)}
      </p>
      <p>{need > 0 ? texts.platformLimitHint(limit.limit, need) : texts.platformLimitHintReady}</p>
      {message && (
        <p className="failure" role="alert">
          {message}
        </p>
      )}
      <fieldset disabled={isBusy}>
        {limit.devices.length > 0 && <legend>{texts.platformLimitSelect}</legend>}
        {limit.devices.map((device) => (
          <label key={`${device.id}`} className="device">
            <Checkbox
              value={selected.has(device.id)}
              onChange={(isChosen) => choose(device.id, isChosen)}
            />
            <span>
              {device.model || texts.platformDeviceCurrent}
              <small>
                {[
                  device.osVersion,
                  online(device) ? texts.platformDeviceOnline : texts.platformDeviceOffline,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </span>
          </label>
        ))}
        <FilledButton disabled={isBusy || chosen.length < need} onClick={() => onChosen(chosen)}>
          {isBusy
            ? texts.platformLimitBusy
            : need > 0
              ? texts.platformLimitSubmit
              : texts.platformLimitSubmitIdle}
        </FilledButton>
        <TextButton onClick={() => notifier(platformAccountProvider).cancelReplacement()}>
          {texts.platformLimitBack}
        </TextButton>
      </fieldset>
    </section>
  )
}

/** It comes without being asked for: so it is read out, and the keyboard goes on from there. */
const focus = (title: HTMLElement | null) => title?.focus()
