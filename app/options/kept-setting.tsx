/*
 * Picks one of three views from the state of a setting's provider: the failure text with a retry
 * button, a loading text, or whatever the children function makes of the value.
 */
import type { ReactNode } from 'react'
import { TextButton } from '../../kit/controls/button.tsx'
import { announced } from '../../kit/status/live-region.tsx'
import { InlineMessage } from '../elements/messages/inline-message.tsx'
import type { NotifierProvider } from '../state/container/provider.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import type { AccountSetting } from './account-setting.ts'

interface KeptSettingProps<T> {
  provider: NotifierProvider<AccountSetting<T>>
  /** The text for a setting that can't be read. */
  failure: string
  children: (value: T) => ReactNode
}

/** Shows an account setting once it was read, or a failure with Retry. */
export function KeptSetting<T>({ provider, failure, children }: KeptSettingProps<T>) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { status, value } = useProvider(provider)
  // Comes before the look at the value, so a failed setting offers Retry even if a value is
  // present.
  if (status === 'failed') {
    return (
      <>
        <InlineMessage level="error" message={failure} />
        <TextButton onClick={() => notifier(provider).reload()}>{texts.retry}</TextButton>
      </>
    )
  }
  // Only undefined counts as not yet read; null, false or 0 would be passed on to children.
  return value === undefined ? (
    <p ref={announced} className="muted" style={{ padding: '30vh 0', textAlign: 'center' }}>
      {texts.loading}
    </p>
  ) : (
    children(value)
  )
}
