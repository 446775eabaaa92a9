// Runs Torvane. While the browser opens, the page is built if its sources have changed, and the played service starts.

import type { HostOptions } from '../host/host.ts'
import { runHost } from '../host/run-host.ts'
import { StartError } from '../host/start-error.ts'

const pages: HostOptions['pages'] = async () => {
  const { buildPage } = await import('./build-page.ts')
  await buildPage().catch((cause: Error) => {
    throw new StartError(`The page could not be built. ${cause.message}`, { cause })
  })
  return (await import('../host/page/built-page.ts')).serveBuiltPage
}

const playHosts: HostOptions['playHosts'] = async (...where) =>
  await (await import('./play-service.ts')).playService(...where)

await runHost(process.argv.slice(2), { pages, playHosts })
