import type { DeviceConnection } from '../../device/client.ts'
import { DeviceError } from '../../device/device-error.ts'
import { logFailure } from '../common/log/log.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { resolveLocale } from '../texts/locales.ts'
import { bootstrap } from './bootstrap.tsx'
import { createQuietRoot } from './create-quiet-root.ts'
import { type Absence, Disconnected } from './failure/disconnected.tsx'
import { logEscapedErrors } from './failure/escaped-errors.ts'
import { StartUp } from './failure/start-up.tsx'
import { fetchFirstFont } from './fetch-fonts.ts'
import { connecting, reading } from './head-start.ts'

logEscapedErrors()
fetchFirstFont()
const root = createQuietRoot(document.getElementById('root') as HTMLElement, {
  onCaughtError: reportError,
})
// Not awaited: whatever is loaded later imports this script, and would wait with it.
void run()

async function run(): Promise<void> {
  // The language of a page that never learns the settings.
  await loadAppLocalizations(resolveLocale(undefined, navigator.languages)).catch(reportError)
  const why = await connecting.then(showApp, absenceBy)
  root.render(<Disconnected why={why} />)
  // A fresh address of the same port differs only in its key, for which a browser loads nothing.
  addEventListener('hashchange', () => location.reload())
}

/** For as long as the connection lasts. */
async function showApp({ device, ended }: DeviceConnection): Promise<Absence> {
  const started = Promise.allSettled([reading.then(bootstrap)])
  const first = await Promise.race([ended, started])
  if (Array.isArray(first)) root.render(<StartUp device={device} outcome={first[0]} />)
  return (await ended) === 'taken over' ? 'open elsewhere' : 'closed'
}

function absenceBy(error: unknown): Absence {
  logFailure('Connecting failed', error)
  const code = error instanceof DeviceError && error.code
  if (code === 'another-page') return 'open elsewhere'
  return code === 'not-admitted' ? 'not admitted' : 'closed'
}
