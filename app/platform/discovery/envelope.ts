import { decodeBase64 } from '../../common/encodings/base64.ts'
import type { Json } from '../../common/records/json.ts'
import type { PlatformConfig } from '../config/config.ts'
import { maxDocumentBytes, parseObject, utf8 } from '../config/published-json.ts'
import { platformSignatureMessage, verifyPlatformSignature } from '../config/signatures.ts'

type Bytes = Uint8Array<ArrayBuffer>

const format = 'torvane-bootstrap-v1'

/** Verifies and decrypts a discovery document. */
export async function openPlatformDiscovery(text: string, config: PlatformConfig): Promise<Bytes> {
  if (utf8.encode(text).length > maxDocumentBytes) {
    throw new SyntaxError('Discovery document exceeds size limit')
  }
  const envelope = parseObject(text)
  const { key_id: keyId, signing_key_id: signingKeyId, signature = null } = envelope
  if (envelope.format !== format || typeof keyId !== 'string' || typeof signingKeyId !== 'string') {
    throw new SyntaxError('Unsupported discovery format')
  }
  const isEncrypted = (envelope.ciphertext ?? null) !== null
  const [nonce, content, tag] = isEncrypted
    ? [bytesOf(envelope.nonce), bytesOf(envelope.ciphertext), bytesOf(envelope.tag)]
    : [new Uint8Array(), bytesOf(envelope.payload_base64), new Uint8Array()]
  if (isEncrypted ? nonce.length !== 12 || tag.length !== 16 : keyId !== '') {
    throw new SyntaxError('Invalid discovery encryption parameters')
  }
  const names = [format, keyId, signingKeyId].map((name) => utf8.encode(name))
  await verifyPlatformSignature(
    platformSignatureMessage([...names, nonce, content, tag]),
    { key_id: signingKeyId, signature },
    config.discoveryKeys,
  )
  return isEncrypted
    ? await decrypt(nonce, content, tag, config.discoveryDecryptionKeys.get(keyId))
    : content
}

async function decrypt(
  nonce: Bytes,
  content: Bytes,
  tag: Bytes,
  key: Bytes | undefined,
): Promise<Bytes> {
  if (!key) throw new SyntaxError('Unknown discovery encryption key')
  const cipher = { name: 'AES-GCM', iv: nonce, additionalData: utf8.encode(format) }
  const secretKey = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['decrypt'])
  const encrypted = await new Blob([content, tag]).arrayBuffer()
  return new Uint8Array(await crypto.subtle.decrypt(cipher, secretKey, encrypted))
}

function bytesOf(json: Json | undefined): Bytes {
  if (typeof json !== 'string') throw new SyntaxError('Unsupported discovery format')
  return decodeBase64(json)
}
