import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { AllowedPaths } from '../storage/allowed-paths.ts'

/** Answers with the files of the built page. */
export function serveBuiltPage({ url = '/' }: IncomingMessage, response: ServerResponse): void {
  try {
    const { pathname } = new URL(url, 'http://page')
    const path = paths.find(
      join(folder, pathname === '/' ? 'index.html' : decodeURIComponent(pathname)),
    )
    // Synchronous, since the files are small, and the event loop may be busy with something slow while the page waits.
    const content = readFileSync(path)
    response.setHeader('content-type', types[extname(path)] ?? 'application/octet-stream')
    response.end(content)
  } catch {
    response.writeHead(404).end()
  }
}

const folder = fileURLToPath(new URL('../../dist', import.meta.url))
const paths = new AllowedPaths([folder])

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}
