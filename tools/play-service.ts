import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import type { PlayHosts } from '../host/host.ts'
import { quickImports } from '../host/quick-imports.ts'
import { StartError } from '../host/start-error.ts'
import { pageAt } from '../service/pages/page-at.ts'
import type { ServiceDocument } from '../service/service.ts'
import type { Playing, ToPlay } from '../service/thread.ts'
import { builtInConfigFile } from './built-in-config.ts'

/**
 * Plays the commercial service while the built-in configuration names only ".example" hosts, which nobody can have.
 * Its state is stored for the next start. It runs on a thread of its own, so the host never waits for it.
 */
export const playService: PlayHosts = async (folder, cleanUp) => {
  const document: ServiceDocument = JSON.parse(readFileSync(builtInConfigFile(), 'utf8'))
  const isReal = document.api.origins.some(
    (origin) => !new URL(origin).hostname.endsWith('.example'),
  )
  if (isReal) return undefined
  const file = join(folder, 'service.json')
  const thread = new Worker(new URL('../service/thread.ts', import.meta.url), {
    execArgv: quickImports,
    workerData: { document, file } satisfies ToPlay,
  })
  const ended = new Promise((resolve) => thread.once('exit', resolve))
  cleanUp.defer(async () => {
    thread.postMessage('stop')
    await ended
  })
  const [told] = (await once(thread, 'message')) as [Playing | string]
  if (typeof told === 'string') throw new StartError(told)
  const { pages, localOrigins } = told
  return {
    localOrigins,
    officeAddress: pages.officeAddress,
    pageAt: (address) => pageAt(pages, address),
  }
}
