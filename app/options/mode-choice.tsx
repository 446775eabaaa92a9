import { modeActionProvider } from '../connection/mode-action.ts'
import { SimpleSegmentedControl } from '../elements/segmented-control.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'

/** The choice between rule and global mode. In direct mode neither is selected. */
export function ModeChoice({ compact = false }: { compact?: boolean }) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  return (
    <SimpleSegmentedControl
      label={texts.simpleRouting}
      items={[
        ['rule', texts.simpleRule],
        ['global', texts.simpleGlobal],
      ]}
      value={mode}
      compact={compact}
      onChange={(choice) => void notifier(modeActionProvider).changeMode(choice)}
    />
  )
}
