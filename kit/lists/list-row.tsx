import { type ReactNode, useId } from 'react'
import '../controls/press/press.css'
import '../shell/insets.css'
import './list-row.css'

export interface ListRowProps {
  leading?: ReactNode
  title: ReactNode
  subtitle?: ReactNode
  trailing?: ReactNode
  /** Runs when the row is pressed. Presses on controls in `trailing` don't call it. */
  onTap?: () => void
  /** The switch, field or button that the row is there for. It stands at the end, and the whole row operates it. */
  control?: ReactNode
  /** For a row that is one of several choices. Only screen readers get it, so `trailing` has to show it too. */
  selected?: boolean
  /** Shows the row in the error colours. */
  error?: boolean
  /** The vertical position of `leading` and `trailing` beside texts of several lines. */
  alignment?: 'center' | 'top'
}

/** The one row of all lists. In a `ListGroup` it is a part of the group's card. */
export function ListRow(props: ListRowProps) {
  const { leading, title, subtitle, trailing, onTap, control, selected, error, alignment } = props
  const subtitleId = useId()
  const Row = control ? 'label' : 'div'
  const classes = ['list-row', (onTap || control) && 'pressable ink', error && 'error']
  return (
    <Row className={classes.filter(Boolean).join(' ')} data-alignment={alignment}>
      {leading && <span className="leading">{leading}</span>}
      <span className="texts">
        {onTap ? (
          <button
            type="button"
            className="title"
            aria-describedby={subtitle ? subtitleId : undefined}
            aria-pressed={selected}
            onClick={onTap}
          >
            {title}
          </button>
        ) : (
          <span className="title">{title}</span>
        )}
        {subtitle && (
          <span className="subtitle" id={subtitleId}>
            {subtitle}
          </span>
        )}
      </span>
      {trailing && <span className="trailing">{trailing}</span>}
      {control && <span className="trailing control">{control}</span>}
    </Row>
  )
}
