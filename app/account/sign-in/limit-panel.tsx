/*
 * Shows the devices that count towards the limit and signs this one in once enough of them are
 * selected. The selection lives in the panel, while progress and errors come from the account's
 * state, which the submission changes. Whether it worked is judged by the session afterwards: with
 * one, the caller is told, and without one the panel stays open with the account's message.
 */
import { useState } from 'react'
import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { PopGuard } from '../../../kit/routes/pop-guard.tsx'
import { string } from '../../common/records/kind.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { platformInstallationFieldsProvider } from '../../platform/api-provider.ts'
import { devicesToSignOut } from '../../platform/operations/devices.ts'
import { PlatformLoginLimit } from '../../platform/operations/sign-in.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { DeviceChoices } from '../devices/choices.tsx'
import { quotaUsage, statusLabel } from '../devices/labels.ts'
import { AccountGlyphs } from '../glyphs.ts'
import { platformAccountProvider, sessionProvider } from '../session/signed-in.ts'
import { busy, error } from '../session/state.ts'
import { platformAuthButtonStyle } from './frame.tsx'
import './limit-panel.css'

interface PlatformLoginLimitPanelProps {
  limit: PlatformLoginLimit
  /**
   * Called by the button that leaves the panel, which is disabled while the account is busy.
   */
  onBack: () => void
  /** Called once this device is signed in. */
  onSuccess: () => void
}

/** Lets a person who has reached the device limit choose which devices to sign out for this one. */
export function PlatformLoginLimitPanel({
  limit,
  onBack,
  onSuccess,
}: PlatformLoginLimitPanelProps) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  // While this holds, the guard refuses to close the page, the choices can't be changed and both
  // buttons are disabled, so the selection on screen stays the one that was submitted.
  const isBusy = useProvider(platformAccountProvider, busy)
  const message = useProvider(platformAccountProvider, (account) => error(account, texts))
  // The ids of the devices to sign out. None is selected in advance, so the person has to pick
  // each one.
  const [selected, setSelected] = useState<readonly bigint[]>([])
  // The least number of devices to select. With 2, the button stays disabled for one selected
  // device and is enabled from two on; with 0 it can be pressed without a selection, and the texts
  // change to say so.
  const need = devicesToSignOut(limit)
  const submit = async () => {
    await notifier(platformAccountProvider).replaceDevices(selected)
    // Read from the container after the wait, because a value from the render that started the
    // submission would be out of date.
    if (read(sessionProvider) !== null) onSuccess()
  }
  const action = need > 0 ? texts.platformLimitSubmit : texts.platformLimitSubmitIdle
  return (
    // Leaving now would sign the person in unnoticed, and would not remember their login.
    <PopGuard guard={isBusy ? () => false : undefined}>
      <section className="limit-panel">
        <header>
          <h3 ref={focus} tabIndex={-1}>
            {need > 0 ? texts.platformLimitFull : texts.platformLimitAvailable}
          </h3>
          <p>{quotaUsage(limit, texts)}</p>
          <p>
            {need > 0 ? texts.platformLimitHint(limit.limit, need) : texts.platformLimitHintReady}
          </p>
        </header>
        <SigningInCard />
        {message && <InlineMessage answers level="error" message={message} />}
        {limit.devices.length > 0 && (
          <DeviceChoices
            title={texts.platformLimitSelect}
            devices={limit.devices}
            detailsOf={(device) => [device.osVersion, statusLabel(device, texts)]}
            selected={selected}
            onChange={isBusy ? undefined : setSelected}
          />
        )}
        <FilledButton
          className={platformAuthButtonStyle}
          disabled={isBusy || selected.length < need}
          onClick={() => void submit()}
        >
          {isBusy ? texts.platformLimitBusy : action}
        </FilledButton>
        <TextButton disabled={isBusy} onClick={onBack}>
          {texts.platformLimitBack}
        </TextButton>
      </section>
    </PopGuard>
  )
}

/** Focuses the panel's title when it appears, so that a screen reader announces it. */
const focus = (title: HTMLElement | null) => title?.focus()

/**
 * Shows which device is about to be signed in. Nothing appears as long as the installation's
 * fields have no value.
 */
function SigningInCard() {
  const texts = useAppLocalizations()
  const fields = useProvider(platformInstallationFieldsProvider).value
  if (!fields) return null
  // An absent field becomes null and then falls back to an empty text. An empty system version in
  // turn makes the subtitle below use the general text for this device. The cast is needed because
  // `map` gives an array of unknown length.
  const [model, osVersion] = [fields.model, fields.os_version].map((text) =>
    string.or('').fromJson(text ?? null),
  ) as [string, string]
  return (
    <SimpleSection>
      <ListItem
        leading={AccountGlyphs.monitor}
        title={<span className="device-line">{model}</span>}
        subtitle={osVersion || texts.platformLimitThisDevice(model)}
      />
    </SimpleSection>
  )
}
