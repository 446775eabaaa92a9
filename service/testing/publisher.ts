import { createCipheriv, generateKeyPairSync, randomBytes, sign } from 'node:crypto'

const format = 'torvane-bootstrap-v1'
const keyId = 'key-1'

/** The content of a discovery document, plain or encrypted. All fields but `key_id` are in base64. */
export interface DiscoveryContent {
  /** The id of the key that decrypts it; empty for plain content. */
  key_id: string
  payload_base64?: string
  nonce?: string
  ciphertext?: string
  tag?: string
}

/** Publishes where the service lives, under keys of its own. */
export class Publisher {
  readonly #signing = generateKeyPairSync('ed25519')
  readonly #encryptionKey = randomBytes(32)

  /** The public keys, as a platform configuration lists them. */
  get trust() {
    const { x = '' } = this.#signing.publicKey.export({ format: 'jwk' })
    const publicKey = Buffer.from(x, 'base64url').toString('base64')
    const signingKeys = [{ id: keyId, algorithm: 'Ed25519', public_key_base64: publicKey }]
    const encryptionKeys = [{ id: keyId, key_base64: this.#encryptionKey.toString('base64') }]
    return {
      configuration_verification_keys: signingKeys,
      discovery: {
        verification_keys: signingKeys,
        decryption: { algorithm: 'AES-256-GCM', keys: encryptionKeys },
      },
    }
  }

  /** The signature file of a configuration. */
  sign(message: string | Uint8Array) {
    const signature = sign(null, Buffer.from(message), this.#signing.privateKey)
    return { key_id: keyId, signature: signature.toString('base64') }
  }

  encrypt(payload: object): DiscoveryContent {
    const nonce = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', this.#encryptionKey, nonce)
    cipher.setAAD(Buffer.from(format))
    const ciphertext =
      cipher.update(JSON.stringify(payload), 'utf8', 'base64') + cipher.final('base64')
    return {
      key_id: keyId,
      nonce: nonce.toString('base64'),
      ciphertext,
      tag: cipher.getAuthTag().toString('base64'),
    }
  }

  /** Signs the content as it is, and returns the discovery document. */
  publish(content: DiscoveryContent): string {
    const { nonce = '', ciphertext, payload_base64 = '', tag = '' } = content
    const bytes = [nonce, ciphertext ?? payload_base64, tag].map((text) =>
      Buffer.from(text, 'base64'),
    )
    const parts = [...[format, content.key_id, keyId].map((text) => Buffer.from(text)), ...bytes]
    const message = Buffer.concat(
      parts.flatMap((part) => {
        const length = Buffer.alloc(4)
        length.writeUInt32BE(part.length)
        return [length, part]
      }),
    )
    const { signature } = this.sign(message)
    return JSON.stringify({ format, signing_key_id: keyId, signature, ...content })
  }
}
