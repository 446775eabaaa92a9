/*
 * Sets up an API whose only host is a local listener, for tests that check what is sent and how an
 * answer is handled. The returned `sent` array fills up as requests arrive.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { temporaryFolder } from '../../../host/testing/test-device.ts'
import { PlatformApi } from '../api.ts'
import { deviceWithHosts } from './test-hosts.ts'
import { platformConfig } from './test-platform.ts'

/** A service that records the requests, and answers all alike. `changes` override fields of its configuration. */
export async function recordingService(status: number, answer: object, changes?: object) {
  const sent: unknown[][] = []
  const record = async (request: IncomingMessage, response: ServerResponse) => {
    const body = await text(request)
    // A GET is recorded as one element; a request with a body has its parsed JSON as the second.
    sent.push([`${request.method} ${request.url}`, ...(body ? [JSON.parse(body)] : [])])
    // Without a content type, a download isn't mistaken for an HTML page.
    response.writeHead(status).end(JSON.stringify(answer))
  }
  const folder = temporaryFolder()
  const device = await deviceWithHosts(
    { 'api.torvane.test': (...exchange) => void record(...exchange) },
    { picked: [folder] },
  )
  return {
    api: new PlatformApi(device, platformConfig(changes)),
    sent,
    file: join(folder, 'answer'),
  }
}
