/*
 * Writes two ratings of one IP address to a test database and reads them back, to show that the
 * second replaces the first.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { Database } from '../database/database.ts'
import { sql } from '../database/sql.ts'
import { IpQuality, ipQualitiesTable } from './ip-quality.ts'

test('keeps the latest rating of each IP address', async () => {
  const database = new Database(testDevice().database)
  const quality = IpQuality.fromJson({
    ip: '192.0.2.1',
    source: 'ipApiIs',
    type: 'hosting',
    asn: 13335.5,
  })
  // Both times are whole seconds, so a column that counts in seconds loses nothing.
  const old = { ip: quality.ip, quality, checkedAt: new Date(1000) }
  const latest = { ...old, quality: { ...quality, isVpn: true }, checkedAt: new Date(2000) }
  await ipQualitiesTable.put(database, [old])
  expect(await database.get(ipQualitiesTable.readable(sql``))).toEqual([old])
  await ipQualitiesTable.put(database, [latest])
  // Exactly one row is expected: the address is the key, so the older rating is gone and not kept
  // beside the new one.
  expect(await database.get(ipQualitiesTable.readable(sql``))).toEqual([latest])
})
