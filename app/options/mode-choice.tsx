import { useState } from 'react'
import { modeActionProvider } from '../connection/mode-action.ts'
import { SimpleSegmentedControl } from '../elements/segmented-control.tsx'
import type { Mode } from '../settings/patch-clash-config.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'

/** The choice between rule and global mode. In direct mode neither is selected. */
export function ModeChoice({ compact = false }: { compact?: boolean }) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  // A screen reader reads the button as soon as an arrow key reaches it, when the mode hasn't changed yet.
  const [reached, setReached] = useState<Mode | null>(null)
  const choose = (choice: Mode) => {
    setReached(choice)
    const forget = () => setReached((latest) => (latest === choice ? null : latest))
    void notifier(modeActionProvider).changeMode(choice).finally(forget)
  }
  return (
    <SimpleSegmentedControl
      label={texts.simpleRouting}
      items={[
        ['rule', texts.simpleRule],
        ['global', texts.simpleGlobal],
      ]}
      value={reached ?? mode}
      compact={compact}
      onChange={choose}
    />
  )
}
