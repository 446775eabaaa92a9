/** The messages between page and host on their web socket, encoded by the codec. */
import type { DeviceErrorKind } from './device-error.ts'

export const devicePath = '/device'
/** The web socket path for a page that takes over from the connected one. */
export const takeOverPath = '/device/take-over'
/** The web socket path for a second start, which passes on the link it was started with. */
export const linkPath = '/device/link'
/** The web socket's subprotocol. The page's secrets follow it in the same header, the only one that a page can fill. */
export const protocolName = 'torvane'

/** The socket is closed with this code when another page has taken over. */
export const takenOver = 4001
/** The page closes the socket with this code when the person leaves. A page that crashes can't. */
export const pageLeft = 4002

/** The host's first message. It is sent as the answer to call 0, which no page has to make. */
export interface Greeting {
  /** Authorises further sockets for as long as the host runs. */
  secret: string
  /** Whether another page is connected. The host then closes this socket. */
  anotherPage: boolean
}

/** From the page: a call, or the number of a call whose signal was aborted. */
export type Request =
  [call: number, service: string, method: string, args: unknown[]] | [call: number]

/** From the host. An event calls one of the functions among the arguments. */
export type Reply =
  | [call: number, what: 'answer', value: unknown]
  | [call: number, what: 'failure', failure: Failure]
  | [call: number, what: 'event', listener: number, args: unknown[]]

export interface Failure {
  kind: DeviceErrorKind
  message: string
  code: string | undefined
  details: unknown
}

/** Replaces a function among the arguments of a call, or its abort signal. */
export type Substitute = [call: number, listener: number] | [call: number]
