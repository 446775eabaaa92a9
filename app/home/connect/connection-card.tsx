/*
 * Renders the home page's card for the connection, which stacks the current line, the connect
 * button and the choice of mode. The card passes no data down: its parts get their own state, and
 * the button takes its label, state and action from a single hook.
 */
import { FilledButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { Cards } from '../../elements/pages/cards.tsx'
import { ModeChoice } from '../../options/mode-choice.tsx'
import { CurrentLine } from './current-line.tsx'
import { useConnectionControl } from './use-connection-control.ts'
import './connection-card.css'

/** The card with the current line, the button to connect and the routing mode. */
export function SimpleConnectionCard() {
  return (
    <Card passive radius={24} className="simple-connection-card">
      <Cards>
        <CurrentLine />
        <ConnectionButton />
        <ModeChoice compact />
      </Cards>
    </Card>
  )
}

function ConnectionButton() {
  const { label, isBusy, isOn, press } = useConnectionControl()
  // The button shows only an icon or a spinner, so the label serves as both its tooltip and its
  // accessible name. `aria-disabled` announces that it is busy but, unlike `disabled`, doesn't by
  // itself take the focus away or block clicks.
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
