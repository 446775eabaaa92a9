import { type ComponentProps, useId } from 'react'
import { levelColors, SurfaceLevelContext, useRaisedSurfaceLevel } from '../theme/surface-scope.tsx'
import './card.css'
import './press/press.css'

export interface CardProps extends ComponentProps<'div'> {
  /** Without it, a card looks disabled unless it is passive. Presses on controls inside don't call it. */
  onPressed?: () => void
  /** For a card that only shows something and can't be pressed. */
  passive?: boolean
  /** For a card that is one of several choices. */
  selected?: boolean
  fillsWhenSelected?: boolean
  /** Shows the card in the error colours. */
  error?: boolean
  /** In pixels, all around or as `[vertical, horizontal]`. A dense theme reduces it above and below. */
  padding?: number | readonly [number, number]
  radius?: number
  /** Props for the button that covers the card, where it needs a role or another name than the card's content. */
  button?: ComponentProps<'button'>
}

/** A surface one level above its surroundings. */
export function Card(props: CardProps) {
  const { onPressed, passive, selected, fillsWhenSelected, error, button, ...looks } = props
  const { padding = 0, radius = 16, className, style, children, ...box } = looks
  const [vertical, horizontal] = typeof padding === 'number' ? [padding, padding] : padding
  const level = useRaisedSurfaceLevel()
  const ownId = useId()
  const id = box.id ?? ownId
  const classes = [
    'card',
    !passive && (onPressed ? 'pressable ink' : 'greyed'),
    error ? 'error' : selected && fillsWhenSelected && 'filled',
    className,
  ]
  const sizes = {
    '--card-radius': `${radius}px`,
    '--card-vertical': `${vertical}px`,
    '--card-horizontal': `${horizontal}px`,
  }
  return (
    <div
      {...box}
      id={id}
      className={classes.filter(Boolean).join(' ')}
      style={{ ...levelColors(level), ...sizes, ...style }}
    >
      {!passive && (
        <button
          type="button"
          className="card-button"
          aria-labelledby={button?.['aria-label'] ? undefined : id}
          {...{ [button?.role ? 'aria-checked' : 'aria-pressed']: selected }}
          // Not `disabled`: a card that is busy with its own press keeps the focus.
          aria-disabled={!onPressed}
          onClick={onPressed}
          {...button}
        />
      )}
      <SurfaceLevelContext value={level}>{children}</SurfaceLevelContext>
    </div>
  )
}
