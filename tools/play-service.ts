import { join } from 'node:path'
import document from '../app/platform/config/built-in.json' with { type: 'json' }
import type { PlayHosts } from '../host/host.ts'

/**
 * Plays the commercial service, for as long as the app's own configuration names only hosts that nobody can have. What
 * people have done there is found again at the next start.
 */
export const playService: PlayHosts = async (folder, cleanUp) => {
  const isReal = document.api.origins.some(
    (origin) => !new URL(origin).hostname.endsWith('.example'),
  )
  if (isReal) return undefined
  const { startService } = await import('../service/service.ts')
  const file = join(folder, 'service.json')
  return await startService(document, cleanUp, { file, print: console.log })
}
