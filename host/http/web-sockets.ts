import { createRequire } from 'node:module'
import type * as Sockets from 'ws'

/** An import would first search each of the package's files for what it exports, at every start. */
export const { WebSocket, WebSocketServer }: typeof Sockets = createRequire(import.meta.url)('ws')
