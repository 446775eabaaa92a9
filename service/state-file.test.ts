/*
 * Tests the state file through a whole played service: what survives a restart, what is refused at
 * the start, and what happens when a write fails. Each test uses a file in a temporary folder, so
 * that it can damage or replace it freely.
 */
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { StartError } from '../host/start-error.ts'
import { temporaryFolder } from '../host/testing/test-device.ts'
import { StateFile } from './state-file.ts'
import { testService } from './testing/test-service.ts'

function fileWith(content: string | object): string {
  const file = join(temporaryFolder(), 'service.json')
  writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content))
  return file
}

/**
 * An account as it lies in the file. Its expiry of 4e9 seconds is far in the future, which keeps
 * the plan active.
 */
const ann = {
  email: 'Ann@home.test',
  password: 'salt hash',
  deviceLimit: 3,
  devices: [{ id: 1, token: 'Bearer secret', platform: 'linux', lastActiveAt: 0 }],
  plan: { id: 1, name: 'Premium', traffic: 100, used: 0, expiresAt: 4e9 },
  subscriptionToken: 'secret',
}

test('a file of the first version opens, gains the accounts, and keeps what happens', async () => {
  const file = fileWith({ accounts: [ann], linePort: 0 })
  const first = await testService(file)
  expect((await first.ask('GET user/app/catalog', {}, 'Bearer secret')).data.status).toBe('active')
  await first.ask('POST user/devices/heartbeat', {}, 'Bearer secret')
  await first.act('setSwitches', { is_captcha: 'on' })
  await first.stop()

  // The inode number tells whether the second start put another file in place of this one. It
  // shouldn't, as the outline of the loaded state equals the saved one.
  const { ino } = statSync(file)
  const second = await testService(file)
  expect(second.accounts.all).toEqual(first.accounts.all)
  expect(second.accounts.find('free@torvane.example')).toBeDefined()
  expect(second.accounts.get('ann@home.test').devices[0]?.lastActiveAt).toBeGreaterThan(0)
  expect((await second.ask('GET guest/comm/config')).data.is_captcha).toBe(1)
  expect(statSync(file).ino, 'not written without news').toBe(ino)
})

// Covers text that is cut off, JSON of the wrong shape, and pieces of the wrong type. The port
// ends up as lineProxy.port, where a text doesn't fit.
test.each([
  JSON.stringify({ accounts: [ann] }).slice(0, -9),
  '',
  'null',
  { accounts: [{ ...ann, devices: null }] },
  { accounts: [], switches: [] },
  { accounts: [], linePort: 'secret' },
])('says in one sentence that it can’t read %j', async (content) => {
  const file = fileWith(content)
  const before = readFileSync(file, 'utf8')
  await expect(testService(file)).rejects.toStrictEqual(
    new StartError(`The played service can’t read ${file}: delete that file to let it begin anew.`),
  )
  // A refused file must stay as it was, since deleting it is left to its owner.
  expect(readFileSync(file, 'utf8')).toBe(before)
})

test('a write that fails is one sentence, and is made up for', async () => {
  const file = join(temporaryFolder(), 'service.json')
  const { act, printed } = await testService(file)
  rmSync(file)
  // A folder in the file's place makes the write fail, whatever rights the test runs with.
  mkdirSync(file)
  await act('setSwitches', { is_captcha: 'on' })
  await act('setSwitches', { is_captcha: 'on' })
  // Two actions fail to be stored, but only one line is expected.
  expect(printed).toEqual([expect.stringContaining(`can’t write ${file}: make room`)])
  rmSync(file, { recursive: true })
  // Changes no switch, yet it has to write: the saved outline moves on only after a write that
  // worked.
  await act('setSwitches', { is_captcha: 'on' })
  // The default here is 0, so the 1 can only come from the file.
  expect((await StateFile.open(file)).keep('switches', { is_captcha: 0 }).is_captcha).toBe(1)
})
