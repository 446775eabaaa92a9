import type { DeviceConnection } from '../../device/client.ts'
import { DeviceError } from '../../device/device-error.ts'
import { logFailure } from '../common/log/log.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { resolveLocale } from '../texts/locales.ts'
import { bootstrap } from './bootstrap.tsx'
import { createQuietRoot } from './create-quiet-root.ts'
import { Disconnected, type DisconnectReason } from './failure/disconnected.tsx'
import { logEscapedErrors } from './failure/escaped-errors.ts'
import { StartUp } from './failure/start-up.tsx'
import { fetchFirstFont } from './fetch-fonts.ts'
import { connecting, reading } from './head-start.ts'

logEscapedErrors()
fetchFirstFont()
const root = createQuietRoot(document.getElementById('root') as HTMLElement, {
  onCaughtError: reportError,
})
// Not awaited: modules that are loaded later import this one, and would have to wait for it.
void run()

async function run(): Promise<void> {
  // The browser's language, for pages that can't load the settings.
  await loadAppLocalizations(resolveLocale(undefined, navigator.languages)).catch(reportError)
  const why = await connecting.then(showApp, reasonFor)
  root.render(<Disconnected why={why} />)
  // A new URL for the same port differs only in the key after "#", for which browsers don't reload the page.
  addEventListener('hashchange', () => location.reload())
}

/** Shows the app until the connection to the host ends. Returns why it has ended. */
async function showApp({ device, ended }: DeviceConnection): Promise<DisconnectReason> {
  const started = Promise.allSettled([reading.then(bootstrap)])
  const first = await Promise.race([ended, started])
  if (Array.isArray(first)) root.render(<StartUp device={device} outcome={first[0]} />)
  return (await ended) === 'taken over' ? 'open elsewhere' : 'closed'
}

function reasonFor(error: unknown): DisconnectReason {
  logFailure('Connecting failed', error)
  const code = error instanceof DeviceError && error.code
  if (code === 'another-page') return 'open elsewhere'
  return code === 'not-admitted' ? 'not admitted' : 'closed'
}
