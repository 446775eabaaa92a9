/*
 * Checks how `getViewList` combines filtering, sorting and moving chosen apps to the front.
 */
import { expect, test } from 'vitest'
import { getViewList } from './package.ts'

const app = (packageName: string, label: string, lastUpdateTime: number) => ({
  packageName,
  label,
  lastUpdateTime,
  system: packageName.startsWith('system'),
  internet: !packageName.endsWith('offline'),
})
const packages = [
  app('system.b', 'b', 3),
  app('c', 'c', 1),
  app('a', 'a', 2),
  app('Z', 'Z', 4),
  app('offline', 'offline', 5),
]

// With `time`, a comes first although Z is newer, because being chosen outweighs the sort. The
// chosen name `gone` matches no package and adds nothing.
test.each([
  ['none', true, true, ['a', 'c', 'Z']],
  ['name', false, true, ['a', 'Z', 'c', 'offline']],
  ['time', true, false, ['a', 'Z', 'system.b', 'c']],
] as const)(
  'lists apps by %s, the chosen ones first',
  (sort, isFilterNonInternetApp, isFilterSystemApp, names) => {
    const filters = { isFilterNonInternetApp, isFilterSystemApp }
    const list = getViewList(packages, filters, ['a', 'gone'], sort)
    expect(list.map(({ packageName }) => packageName)).toEqual(names)
  },
)
