import { randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { isSameSecret } from '../same-secret.ts'

/**
 * Keeps out everybody but our own page: pages of other sites and of other local ports, which the person's browser would
 * let reach this address, and other people on this machine.
 */
export class Guard {
  /** Authorises sockets for as long as the host runs. Only a page that was admitted gets it. */
  readonly secret = randomSecret()
  /** Admits one page. It is part of the page's URL, which stays in the terminal and the history, so it works once. */
  key = randomSecret()
  readonly #host: string
  readonly #onNewKey: () => void

  /** Takes the origin of the page. */
  constructor(origin: string, onNewKey: () => void) {
    this.#host = new URL(origin).host
    this.#onNewKey = onNewKey
  }

  /** Refuses a `Host` that isn't ours, as after DNS rebinding. */
  allowsRequest({ headers }: IncomingMessage): boolean {
    return headers.host === this.#host
  }

  allowsSocket(request: IncomingMessage): boolean {
    const { headers } = request
    return this.allowsRequest(request) && headers.origin === `http://${headers.host}`
  }

  /** Whether a page brings the secret, or the key of its URL. A key works once: it is replaced then. */
  admits({ headers }: IncomingMessage): boolean {
    const offered = (headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim())
    if (offered.some((name) => isSameSecret(name, this.secret))) return true
    if (!offered.some((name) => isSameSecret(name, this.key))) return false
    this.key = randomSecret()
    this.#onNewKey()
    return true
  }
}

function randomSecret(): string {
  return randomBytes(32).toString('hex')
}
