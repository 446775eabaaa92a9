import { expect, test } from 'vitest'
import { usualAnalogues, walkTheWheel } from './analogue.ts'
import { Hct } from './hct.ts'

test.each([...usualAnalogues])('what is noted for %i is what the walk finds', (color, noted) => {
  expect(walkTheWheel(Hct.fromInt(color))).toBe(noted)
})
