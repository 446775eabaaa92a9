// Runs Torvane. The page is built first when its sources have changed.
import { runHost } from '../host/run-host.ts'
import { buildPage } from './build-page.ts'
import { playService } from './play-service.ts'

try {
  await buildPage()
} catch (error) {
  console.error(`The page could not be built. ${(error as Error).message}`)
  process.exit(1)
}
await runHost(process.argv.slice(2), { playHosts: playService })
