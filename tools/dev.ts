// Runs Torvane with its page served from the sources: a change shows at once.
import { randomUUID } from 'node:crypto'
import { createServer } from 'vite'
import type { HostOptions } from '../host/host.ts'
import { runHost } from '../host/run-host.ts'
import { playService } from './play-service.ts'

const cspNonce = randomUUID()
const contentPolicy = [
  `script-src 'self' 'wasm-unsafe-eval' 'nonce-${cspNonce}'`,
  "style-src 'self' 'unsafe-inline'",
  "object-src 'none'",
].join('; ')

const pages: HostOptions['pages'] = async (server, cleanUp) => {
  const vite = await createServer({
    html: { cspNonce },
    server: { middlewareMode: true, hmr: { server } },
  })
  // Its web socket to the page would otherwise keep the HTTP server from closing.
  cleanUp.defer(() => vite.close())
  return (request, response) => {
    // Vite adds scripts and inline styles to the page. The policy for the frames of web views stays.
    const frames = /frame-src [^;]+/.exec(String(response.getHeader('content-security-policy')))![0]
    response.setHeader('content-security-policy', `${contentPolicy}; ${frames}`)
    vite.middlewares(request, response)
  }
}

await runHost(process.argv.slice(2), { pages, playHosts: playService })
