import { createRequire } from 'node:module'
import type * as Sockets from 'ws'

/** Loaded by `require`: an import would first search each of the package's files for its exports, at every start. */
export const { WebSocket, WebSocketServer }: typeof Sockets = createRequire(import.meta.url)('ws')
