import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { DeviceOptions } from './device.ts'

export interface HostOptions extends Partial<DeviceOptions> {
  /** Picked by the system when missing. */
  port?: number
  /**
   * Answers requests for the page's files, after the guard has let them through: the built page in dist/ when
   * missing. It is given the server before it listens, so that a development server can share it.
   */
  pages?: (server: Server) => PageHandler | Promise<PageHandler>
}

/** The headers, the strict content policy among them, are already set and may be replaced. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

export interface Host {
  /** A fresh address that opens the page. It works once, so that no history or process list gives access. */
  pageAddress(): string
  close(): Promise<void>
}

/** Serves the page and its device on the loopback address. Fails with a `StartError` that tells the person what to do. */
export async function startHost(_options: HostOptions = {}): Promise<Host> {
  throw new StartError('Not there yet')
}

/** The host can't start; the message is for the person. */
export class StartError extends Error {
  override readonly name = 'StartError'
}
