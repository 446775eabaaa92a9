/*
 * Checks that secrets outlive a start, stay encrypted on disk, and are not overwritten when their
 * key can't be had. `starts` keeps one folder and one in-memory keyring, and each `start()` opens
 * another store over them, so what a new store reads comes from the file and not from memory. The
 * tests lock, empty or swap the keyring between the steps.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'
import type { KeyHolder } from './keyring.ts'

/**
 * While locked, both methods throw; an undefined `key` means that none was stored yet.
 */
class MemoryKeyring implements KeyHolder {
  key: string | undefined
  isLocked = false

  async read(): Promise<string | undefined> {
    if (this.isLocked) throw new Error('Locked')
    return this.key
  }

  async write(key: string): Promise<void> {
    if (this.isLocked) throw new Error('Locked')
    this.key = key
  }
}

/** Every start makes its own store over the same folder and keyring. */
function starts() {
  const dataFolder = temporaryFolder()
  const keyring = new MemoryKeyring()
  return { dataFolder, keyring, start: () => testDevice({ dataFolder, keyring }).keys }
}

test('secrets are kept, and no file tells them', async () => {
  const { dataFolder, start } = starts()
  const keys = start()
  await keys.write('session', 'token-1')
  await keys.write('login', 'password-1')
  await keys.remove('login')
  expect(await start().read('session')).toBe('token-1')
  expect(await start().read('login')).toBeUndefined()
  // No `secrets.json.key` here: the keyring took the key.
  expect(readdirSync(dataFolder)).toEqual(['secrets.json', 'torvane-temporary'])
  expect(readFileSync(join(dataFolder, 'secrets.json'), 'utf8')).not.toMatch(/session|token/)
})

test('a keyring that refuses gives way to a key file, and stays out of it', async () => {
  const { dataFolder, keyring, start } = starts()
  keyring.isLocked = true
  await start().write('session', 'token')
  expect(statSync(join(dataFolder, 'secrets.json.key')).mode & 0o777).toBe(0o600)
  keyring.isLocked = false
  const keys = start()
  expect(await keys.read('session')).toBe('token')
  // The keyring works again, but the file names the key file as its holder, so this write stays
  // with it.
  await keys.write('session', 'new token')
  expect(keyring.key).toBeUndefined()
})

test('secrets whose key can’t be read are never written over', async () => {
  const { dataFolder, keyring, start } = starts()
  await start().write('session', 'token')
  const stored = readFileSync(join(dataFolder, 'secrets.json'), 'utf8')
  const { key } = keyring
  const keys = start()
  const unreadable = { kind: 'platform', code: 'unreadable' }

  keyring.isLocked = true
  await expect(keys.read('session')).rejects.toMatchObject(unreadable)
  await expect(keys.write('session', 'other')).rejects.toMatchObject(unreadable)
  keyring.isLocked = false
  keyring.key = undefined
  await expect(keys.write('session', 'other')).rejects.toMatchObject(unreadable)
  // Another key of the right length: decryption itself fails, at the check of the tag.
  keyring.key = Buffer.alloc(32).toString('base64')
  await expect(keys.write('session', 'other')).rejects.toMatchObject(unreadable)

  expect(readFileSync(join(dataFolder, 'secrets.json'), 'utf8')).toBe(stored)
  keyring.key = key
  // The store that failed above recovers once the right key is back, so a failure isn't kept.
  expect(await keys.read('session')).toBe('token')

  keyring.isLocked = true
  const later = start()
  // Clearing needs no old key, so it works while the keyring is locked.
  await later.clear()
  expect(await later.read('session')).toBeUndefined()
})
