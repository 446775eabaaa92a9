import { expect, test } from 'vitest'
import { watchWarnings } from '../common/log/testing/watch-warnings.ts'
import { parseReleaseBody, parseReleaseChangelog, visibleGroups } from './release-notes.ts'

const embed = (changelog: object) =>
  `# New\n<!-- velora:changelog:json\n${JSON.stringify(changelog)}\n-->\n- plain`

test('reads the changes that a person is shown', () => {
  const version = {
    version: '1.2.0',
    tag: 'v1.2.0',
    groups: [
      { type: 'docs', entries: [{ id: 'a' }] },
      { type: 'fix', entries: [] },
      { type: 'feat', entries: [{ id: 'b', text: 'Faster lines' }] },
      { entries: [{ id: 'c' }] },
    ],
  }
  const notes = embed({
    schemaVersion: 2,
    versions: [version, { version: '1.1.0', tag: 'v1.1.0' }],
  })
  const changes = parseReleaseChangelog(notes)
  expect(changes).toMatchObject({ version: '1.2.0', date: '', prerelease: false })
  expect(changes && visibleGroups(changes)).toEqual([
    { type: 'feat', entries: [{ id: 'b', scope: null, text: 'Faster lines' }] },
  ])
})

test.each([
  [null, undefined],
  ['<!-- velora:changelog:json {}', undefined],
  [embed({ schemaVersion: 2 }), undefined],
  [embed({ schemaVersion: 1 }), 'changelog schema 1 is not supported'],
  [
    embed({ schemaVersion: 2, versions: [{}] }),
    'changelog decode failed UnreadableError: versions',
  ],
  ['<!-- velora:changelog:json { -->', 'changelog decode failed SyntaxError'],
])('finds no changes in %j', (notes, line) => {
  const warnings = watchWarnings()
  expect(parseReleaseChangelog(notes)).toBeUndefined()
  expect(warnings).toEqual(line ? [expect.stringContaining(line)] : [])
})

test.each([
  ['- a\n  -   b  \n-c\n- ', ['a', 'b']],
  ['- a\n<!-- velora:changelog:begin -->\n- b\r\n<!-- velora:changelog:end -->\n- c', ['b']],
  ['- a\n<!-- velora:changelog:begin -->\n- b\n- c', ['b', 'c']],
  [null, []],
])('takes from %j the points %j', (notes, points) => {
  expect(parseReleaseBody(notes)).toEqual(points)
})
