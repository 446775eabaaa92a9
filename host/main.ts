// Serves the built page and the machine it runs on.
import { runHost } from './run-host.ts'

await runHost(process.argv.slice(2))
