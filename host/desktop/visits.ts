/*
 * Receives browser visits on a temporary loopback server. `receive` reports each accepted request
 * under an id and leaves its response open in `waiting`, until `answer` finds it there by that id.
 */
import { once } from 'node:events'
import type { ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { finished } from 'node:stream/promises'
import type { Visits } from '../../device/visits.ts'
import { createServer } from '../http/node-http.ts'
import { untilAborted } from '../until-aborted.ts'

export function createVisits(): Visits {
  const waiting = new Map<number, ServerResponse>()
  let visits = 0
  return {
    async receive(onOpen, onVisit, signal) {
      signal.throwIfAborted()
      const server = createServer(({ method, headers, url = '' }, response) => {
        // With any other `Host`, a website may have led the browser here by DNS rebinding.
        if (method !== 'GET' || headers.host !== host()) return response.writeHead(400).end()
        const id = ++visits
        waiting.set(id, response)
        // This also fires after a complete answer, so a second answer to the same visit does
        // nothing.
        response.on('close', () => waiting.delete(id))
        onVisit({ id, path: url })
      })
      // The port is known only once the server listens; requests can't come earlier.
      const host = () => `127.0.0.1:${(server.address() as AddressInfo).port}`
      server.listen(0, '127.0.0.1')
      await once(server, 'listening')
      onOpen(`http://${host()}`)
      // Closing alone would wait for visitors who are still unanswered.
      await untilAborted(signal).finally(() => server.close().closeAllConnections())
    },
    async answer({ id }, { status, headers, html }) {
      const response = waiting.get(id)
      if (!response) return // The visitor has left.
      await finished(response.writeHead(status, headers).end(html))
    },
  }
}
