import type * as Http from 'node:http'

/** Node's HTTP. An import of `node:http` would load a browser's fetch and WebSocket too, which takes longer than all else. */
export const { Agent, createServer, request } = process.getBuiltinModule('node:http')
export type Agent = Http.Agent
