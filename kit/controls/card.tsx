import { type ComponentProps, useId } from 'react'
import { levelColors, SurfaceLevelContext, useRaisedSurfaceLevel } from '../theme/surface-scope.tsx'
import './card.css'
import './press/press.css'

export interface CardProps extends ComponentProps<'div'> {
  /** Without it a card is greyed, unless it is passive. Controls inside keep their presses to themselves. */
  onPressed?: () => void
  /** It only shows something, and is never pressed. */
  passive?: boolean
  /** For a card that is one of several choices. */
  selected?: boolean
  fillsWhenSelected?: boolean
  /** Whether something is wrong with what it holds. */
  error?: boolean
  /** In pixels, all around or as `[vertical, horizontal]`. A dense theme takes some of it away above and below. */
  padding?: number | readonly [number, number]
  radius?: number
  /** For the button that a card is to keys and screen readers, where it needs a role or another name than its content. */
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
