// Serves the gallery of the kit, which reloads on change.
import { createServer } from 'vite'
import { openInBrowser } from '../host/desktop/open-in-browser.ts'

const server = await createServer({ server: { host: '127.0.0.1' } })
await server.listen()
const address = new URL('kit/gallery/index.html', server.resolvedUrls?.local[0]).href
console.log(`The gallery is at ${address}`)
void openInBrowser(address)
