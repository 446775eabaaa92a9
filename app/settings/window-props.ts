/*
 * Describes the window's size, position and scale; the size defaults to 0, while position and
 * scale may be null.
 */
import { number, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

export const WindowProps = record({
  width: number.or(0),
  height: number.or(0),
  top: number.orNull,
  left: number.orNull,
  scale: number.orNull,
})
export interface WindowProps extends ValueOf<typeof WindowProps> {}
