/** What page and host say to each other over the socket, each message written by the codec. */
import type { DeviceErrorKind } from './device-error.ts'

export const devicePath = '/device'
/** The web socket path for a page that takes over from the connected one. */
export const takeOverPath = '/device/take-over'
/** The web socket path for a second start, which passes on the link it was started with. */
export const linkPath = '/device/link'
/** The socket's sub-protocol. The page's secrets are named after it: a browser lets a page add them nowhere else. */
export const protocolName = 'torvane'

/** The socket is closed with this code when another page has taken over. */
export const takenOver = 4001
/** The page closes it with this one when the person leaves. A page that breaks down can't. */
export const pageLeft = 4002

/** What the host says first, as the answer to a call 0 that the page need not make. */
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
