import { FilledButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { modeActionProvider } from '../../connection/mode-action.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { SimpleSegmentedControl } from '../../elements/segmented-control.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { CurrentLine } from './current-line.tsx'
import { useConnectionControl } from './use-connection-control.ts'
import './connection-card.css'

/** Through which line the traffic goes and which traffic that is, and the button to connect. */
export function SimpleConnectionCard() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const mode = useProvider(patchClashConfigProvider, (config) => config.mode)
  return (
    <Card passive radius={24} className="simple-connection-card">
      <CurrentLine />
      <ConnectionButton />
      <SimpleSegmentedControl
        label={texts.simpleRouting}
        items={[
          ['rule', texts.simpleRule],
          ['global', texts.simpleGlobal],
        ]}
        value={mode}
        compact
        onChange={(choice) => void notifier(modeActionProvider).changeMode(choice)}
      />
    </Card>
  )
}

function ConnectionButton() {
  const { label, isBusy, isOn, press } = useConnectionControl()
  return (
    <Tooltip message={label} above>
      <FilledButton
        className="connection-button"
        aria-label={label}
        aria-disabled={isBusy}
        onClick={press}
      >
        {isBusy ? (
          <ActivityIndicator size={24} />
        ) : (
          <GlyphIcon glyph={AppGlyphs.playPause(isOn ? 1 : 0)} fill={1} size={26} />
        )}
      </FilledButton>
    </Tooltip>
  )
}
