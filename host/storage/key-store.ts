/*
 * Stores named secrets as one encrypted JSON file. `StoredValues` is given `read` and `write`:
 * reading gets the key from the holder that the file names and remembers both in `settled`, and
 * writing encrypts the whole set with that same key. Only when no key is settled does `settleKey`
 * choose a holder, the keyring before the key file. An existing file therefore has to be read
 * before it is written, or its secrets could be replaced under a newly chosen key.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { DeviceError } from '../../device/device-error.ts'
import type { KeyStore } from '../../device/key-store.ts'
import type { KeyHolder } from './keyring.ts'
import { readTextIfThere } from './read-file.ts'
import { replaceFile } from './replace-file.ts'
import { StoredValues } from './stored-values.ts'

/** The content of the store's file. */
interface EncryptedSecrets {
  /** Where the key is kept. It is looked for nowhere else, so that a new key never replaces it. */
  key: 'keyring' | 'file'
  nonce: string
  tag: string
  /**
   * The whole record as encrypted JSON, so the names are hidden as well as the values.
   */
  secrets: string
}

/** Keeps the secrets in one encrypted file. The keyring holds the key; where there is none, a file beside it does. */
export function createKeyStore(path: string, keyring: KeyHolder | undefined): KeyStore {
  const holders = { keyring, file: keyFile(`${path}.key`) }
  let settled: { holder: EncryptedSecrets['key']; key: string } | undefined

  const read = async (): Promise<Record<string, string>> => {
    const text = await readTextIfThere(path)
    if (text === undefined) return {}
    try {
      const document = JSON.parse(text) as EncryptedSecrets
      const key = await holders[document.key]?.read()
      // No key is made here: a new one could not open the old secrets.
      if (key === undefined) throw new Error(`The ${document.key} does not hold its key`)
      const secrets = decrypt(document, key)
      // Set only after decryption has succeeded, so no write uses a key that doesn't fit the file.
      settled = { holder: document.key, key }
      return secrets
    } catch (cause) {
      throw new DeviceError(
        'platform',
        `The stored logins in ${path} can’t be read. Unlock your keyring and start again, or delete the file to sign in anew.`,
        { code: 'unreadable', cause },
      )
    }
  }
  const write = async (secrets: Record<string, string>) => {
    settled ??= await settleKey()
    const { holder, key } = settled
    await replaceFile(path, JSON.stringify({ key: holder, ...encrypt(secrets, key) }))
  }
  const settleKey = async () => {
    if (keyring) {
      try {
        return { holder: 'keyring' as const, key: await findOrMakeKey(keyring) }
      } catch {
        // The keyring is locked, or none runs in this session: the key goes to a file.
      }
    }
    return { holder: 'file' as const, key: await findOrMakeKey(holders.file) }
  }

  const secrets = new StoredValues(read, write)
  return {
    read: (name) => secrets.get(name),
    write: (name, value) => secrets.change((all) => all.set(name, value)),
    remove: (name) => secrets.change((all) => all.delete(name)),
    clear: () => secrets.clear(),
  }
}

function keyFile(path: string): KeyHolder {
  return { read: () => readTextIfThere(path), write: (key) => replaceFile(path, key) }
}

async function findOrMakeKey(holder: KeyHolder): Promise<string> {
  const present = await holder.read()
  if (present !== undefined) return present
  const fresh = randomBytes(32).toString('base64')
  await holder.write(fresh)
  // A holder that accepts a key but loses it would make the secrets unreadable at the next start.
  // For the keyring, this error leads on to the key file.
  if ((await holder.read()) !== fresh) throw new Error('The key was not kept')
  return fresh
}

const cipher = 'aes-256-gcm'

function encrypt(secrets: Record<string, string>, key: string): Omit<EncryptedSecrets, 'key'> {
  // GCM must not meet the same nonce twice under one key, so each write draws a new one.
  const nonce = randomBytes(12)
  const encryption = createCipheriv(cipher, Buffer.from(key, 'base64'), nonce)
  const encrypted = encryption.update(JSON.stringify(secrets), 'utf8', 'base64')
  // The order counts: `final` has to run before `getAuthTag`.
  return {
    nonce: nonce.toString('base64'),
    secrets: encrypted + encryption.final('base64'),
    tag: encryption.getAuthTag().toString('base64'),
  }
}

function decrypt({ nonce, tag, secrets }: EncryptedSecrets, key: string): Record<string, string> {
  const decryption = createDecipheriv(
    cipher,
    Buffer.from(key, 'base64'),
    Buffer.from(nonce, 'base64'),
    { authTagLength: 16 },
  ).setAuthTag(Buffer.from(tag, 'base64'))
  // `final` throws when the tag doesn't match, so altered data or a wrong key never reach the
  // parser.
  return JSON.parse(decryption.update(secrets, 'base64', 'utf8') + decryption.final('utf8'))
}
