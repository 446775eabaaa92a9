// Runs Torvane with its page served from the sources: a change shows at once.
import { randomUUID } from 'node:crypto'
import { createServer } from 'vite'
import { runHost } from '../host/run-host.ts'

const cspNonce = randomUUID()
const contentPolicy = [
  `script-src 'self' 'wasm-unsafe-eval' 'nonce-${cspNonce}'`,
  "style-src 'self' 'unsafe-inline'",
  "object-src 'none'",
].join('; ')

await runHost(process.argv.slice(2), async (server) => {
  const vite = await createServer({
    html: { cspNonce },
    server: { middlewareMode: true, hmr: { server } },
  })
  server.on('close', () => void vite.close())
  return (request, response) => {
    // Vite brings scripts and styles of its own into the page.
    response.setHeader('content-security-policy', contentPolicy)
    vite.middlewares(request, response)
  }
})
