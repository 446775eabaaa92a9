import { join } from 'node:path'
import document from '../app/platform/config/built-in.json' with { type: 'json' }
import type { PlayHosts } from '../host/host.ts'

/** Everybody may use this account: it is on this machine only. */
const demo = { email: 'demo@torvane.example', password: 'torvane' }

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
  const { accounts, localOrigins } = await startService(
    document,
    cleanUp,
    join(folder, 'service.json'),
  )
  const account = accounts.find(demo.email) ?? accounts.create(demo.email, demo.password)
  account.plan ??= {
    id: 1,
    name: 'Premium',
    traffic: 100 * 2 ** 30,
    used: 0,
    expiresAt: Math.floor(Date.now() / 1000) + 365 * 86_400,
  }
  return localOrigins
}
