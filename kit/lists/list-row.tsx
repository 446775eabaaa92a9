import { type ReactNode, useId } from 'react'
import '../controls/press/press.css'
import '../shell/insets.css'
import './list-row.css'

export interface ListRowProps {
  leading?: ReactNode
  title: ReactNode
  subtitle?: ReactNode
  trailing?: ReactNode
  /** Runs when the row is pressed. What can be pressed in `trailing` keeps its presses to itself. */
  onTap?: () => void
  /** The switch, field or button that the row is there for. It stands at the end, and the whole row operates it. */
  control?: ReactNode
  /** For a row that is one of several choices; its `trailing` shows that to those who see it. */
  selected?: boolean
  /** Whether something is wrong with what the row holds. */
  error?: boolean
  /** Where what stands beside the texts is, in a row that they make high. */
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
