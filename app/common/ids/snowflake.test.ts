import { expect, onTestFinished, test, vi } from 'vitest'
import { Snowflake } from './snowflake.ts'

const start = Date.UTC(2024, 0, 1)

test('gives each id once, also where a millisecond has no more and when the clock is set back', () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(start + 1)
  onTestFinished(() => clock.mockRestore())
  const snowflake = new Snowflake()
  const ids = Array.from({ length: 4096 }, () => snowflake.id)
  expect(ids.at(0)).toBe((1n << 22n) + 4096n)
  expect(ids.at(-1)).toBe((1n << 22n) + 4096n + 4095n)
  expect(snowflake.id).toBe((2n << 22n) + 4096n)

  clock.mockReturnValue(start - 3)
  expect(snowflake.id).toBe((2n << 22n) + 4096n + 1n)
})
