/*
 * Checks how tolerant the readers of connections and DNS queries are of odd input.
 */
import { expect, test } from 'vitest'
import { DnsQuery } from './dns-query.ts'
import { trackerInfosOf } from './tracker-info.ts'

const connection = {
  id: 'c1',
  upload: 12.7,
  start: '2024-05-01T13:45:09.123456789+02:00',
  metadata: { host: 'example.com' },
  chains: [],
  rule: 'Match',
  rulePayload: '',
}

test('reads the connections in an answer of the core', () => {
  // The 5 is no object and is filtered out, not reported as an error.
  const [info, ...others] = trackerInfosOf({ connections: [5, connection] })
  expect(others).toEqual([])
  expect(info).toMatchObject({ upload: 12, download: 0, uploadSpeed: null })
  expect(info?.start.toISOString()).toBe('2024-05-01T11:45:09.123Z')

  expect(trackerInfosOf([connection])).toEqual([])
  const unknownMode = { ...connection, metadata: { dnsMode: 'sideways' } }
  // One unreadable connection makes the whole answer throw.
  expect(() => trackerInfosOf({ connections: [unknownMode] })).toThrow('metadata.dnsMode: expected')
})

test('reads a look-up that something unknown has caused', () => {
  // In contrast to `dnsMode`, an unknown initiator is read as null.
  const query = { domain: 'example.com', type: 'A', initiator: 'moon', time: connection.start }
  expect(DnsQuery.fromJson(query)).toMatchObject({ initiator: null, delay: 0 })
})
