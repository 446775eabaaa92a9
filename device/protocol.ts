/** What page and host say to each other over the socket, each message written by the codec. */
import type { DeviceErrorKind } from './device-error.ts'

export const devicePath = '/device'
/** Asked for by a page that ends another page's connection. */
export const takeOverPath = '/device/take-over'
/** Takes a link that leads into the app, from a program that was started with it. */
export const linkPath = '/device/link'
/** The socket's sub-protocol. The page's secrets are named after it: a browser lets a page add them nowhere else. */
export const protocolName = 'torvane'

/** The socket is closed with this code when another page has taken over. */
export const takenOver = 4001
/** The page closes it with this one when the person leaves. A page that breaks down can't. */
export const pageLeft = 4002

/** What the host says first, as the answer to a call 0 that the page need not make. */
export interface Greeting {
  /** Opens further sockets for as long as the host runs. */
  secret: string
  /** The host talks to one page at a time, and will not answer on this socket. */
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

/** Stands for a function among the arguments of a call, or for its abort signal. */
export type Substitute = [call: number, listener: number] | [call: number]
