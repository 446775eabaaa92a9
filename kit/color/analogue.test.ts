/*
 * Recomputes each stored analogue, so a change to the computation can't leave the table stale.
 */
import { expect, test } from 'vitest'
import { computeAnalogue, precomputedAnalogues } from './analogue.ts'
import { Hct } from './hct.ts'

test.each([...precomputedAnalogues])(
  'the precomputed analogue of %i is right',
  (color, analogue) => {
    expect(computeAnalogue(Hct.fromInt(color))).toBe(analogue)
  },
)
