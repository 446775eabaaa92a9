import { randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { isSameSecret } from '../same-secret.ts'

/**
 * Keeps out everybody but our own page: pages of other sites and of other local ports, which the person's browser would
 * let reach this address, and other people on this machine.
 */
export class Guard {
  /** Opens sockets for as long as the host runs. Only a page that was let in is told. */
  readonly secret = randomSecret()
  /** Lets one page in. An address stays in the terminal and may end up in the history, so it works once. */
  key = randomSecret()
  readonly #onNewKey: () => void

  constructor(onNewKey: () => void) {
    this.#onNewKey = onNewKey
  }

  /** A name that somebody else made lead here is not ours. */
  allowsRequest({ headers, socket }: IncomingMessage): boolean {
    return headers.host === new URL(`http://127.0.0.1:${socket.localPort}`).host
  }

  allowsSocket(request: IncomingMessage): boolean {
    const { headers } = request
    return this.allowsRequest(request) && headers.origin === `http://${headers.host}`
  }

  /** Whether the page brings the secret or the key, which is spent then. */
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
