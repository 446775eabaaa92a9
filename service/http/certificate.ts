/*
 * Builds X.509 certificates by hand, as nested DER values, and signs them with a key pair made in
 * memory. The authority first signs its own name and public key, which gives the root. `issue`
 * then makes a new key pair for the hosts and has the same `#sign` certify it. The small helpers
 * below turn names, times and extensions into the bytes that `#sign` puts together.
 */
import { generateKeyPairSync, type KeyObject, randomBytes, sign } from 'node:crypto'
import { isIPv4 } from 'node:net'

export interface Certificate {
  /** PEM texts, as `node:tls` takes them. */
  readonly cert: string
  readonly key: string
}

/**
 * Both ends are written to the second with a two-digit year, so they must lie between 1950 and
 * 2049.
 */
export interface Validity {
  readonly from: Date
  readonly until: Date
}

/** Signs certificates for servers on this machine. Whoever trusts its root trusts them all. */
export class CertificateAuthority {
  readonly #keys = newKeys()
  readonly #name
  /** PEM text. */
  readonly root: string

  constructor(name: string) {
    // Must be set before the root is signed: `#sign` writes it as the issuer, and the root is its
    // own issuer.
    this.#name = nameOf(name)
    this.root = this.#sign(this.#name, this.#keys.publicKey, always, authorityExtension)
  }

  /** For host names and IPv4 addresses. */
  issue(hosts: readonly string[], validity = always): Certificate {
    const { publicKey, privateKey } = newKeys()
    // The subject names just the first host; the extension carries them all. Without hosts the
    // name is empty.
    const subject = nameOf(hosts[0] ?? '')
    return {
      cert: this.#sign(subject, publicKey, validity, hostsExtension(hosts)),
      key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
    }
  }

  #sign(subject: Buffer, key: KeyObject, { from, until }: Validity, extension: Buffer): string {
    // The order of these fields is fixed by the X.509 format. The serial number is random, so that
    // certificates of one issuer differ; its leading 1 keeps the integer positive and its encoding
    // minimal.
    const content = sequence(
      der(0xa0, der(tag.integer, Buffer.of(2))), // Version 3
      der(tag.integer, Buffer.of(1), randomBytes(15)),
      ecdsaWithSha256,
      this.#name,
      sequence(time(from), time(until)),
      subject,
      key.export({ type: 'spki', format: 'der' }),
      der(0xa3, sequence(extension)),
    )
    // The signature covers exactly the bytes that are embedded below, so `content` must not be
    // encoded anew.
    const signature = sign('sha256', content, this.#keys.privateKey)
    const certificate = sequence(
      content,
      ecdsaWithSha256,
      der(tag.bitString, Buffer.of(0), signature),
    )
    const lines = certificate.toString('base64').match(/.{1,64}/g) ?? []
    return ['-----BEGIN CERTIFICATE-----', ...lines, '-----END CERTIFICATE-----', ''].join('\n')
  }
}

const newKeys = () => generateKeyPairSync('ec', { namedCurve: 'P-256' })

/** Until the last year that `time` can write. The clock may be wrong now, and right later. */
const always: Validity = { from: new Date(0), until: new Date('2049-12-31') }

const tag = {
  boolean: 0x01,
  integer: 0x02,
  bitString: 0x03,
  octetString: 0x04,
  objectId: 0x06,
  text: 0x0c,
  time: 0x17,
  sequence: 0x30,
  set: 0x31,
}

/** One value in the DER encoding: its tag, length and content. */
function der(tag: number, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts)
  const { length } = content
  // Below 128 the length is one byte. Otherwise a first byte tells how many follow: 200 gives 81
  // c8, and 300 gives 82 01 2c. Two bytes are the most, so content must stay below 65,536 bytes.
  const head =
    length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff]
  return Buffer.concat([Buffer.of(tag, ...head), content])
}

const sequence = (...parts: Uint8Array[]) => der(tag.sequence, ...parts)
/**
 * Takes the identifier's content bytes in hex, already encoded, not its dotted form.
 */
const objectId = (hex: string) => der(tag.objectId, Buffer.from(hex, 'hex'))

const ecdsaWithSha256 = sequence(objectId('2a8648ce3d040302'))
const commonName = objectId('550403')

const nameOf = (name: string) =>
  sequence(der(tag.set, sequence(commonName, der(tag.text, Buffer.from(name)))))

/** "YYMMDDhhmmssZ" */
const time = (date: Date) =>
  der(tag.time, Buffer.from(`${date.toISOString().replace(/\D/g, '').slice(2, 14)}Z`))

const yes = der(tag.boolean, Buffer.of(0xff))
/**
 * The first `yes` marks the extension as critical, the second says that the holder is an
 * authority.
 */
const authorityExtension = sequence(objectId('551d13'), yes, der(tag.octetString, sequence(yes)))

function hostsExtension(hosts: readonly string[]): Buffer {
  const names = hosts.map((host) =>
    isIPv4(host)
      ? der(0x87, Buffer.from(host.split('.').map(Number)))
      : der(0x82, Buffer.from(host)),
  )
  return sequence(objectId('551d11'), der(tag.octetString, sequence(...names)))
}
