import { connectDevice } from '../../device/client.ts'
import { DeviceError } from '../../device/device-error.ts'
import { compactError } from '../common/log/compact-error.ts'
import { commonPrint } from '../common/log/log.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { resolveLocale } from '../texts/locales.ts'
import { StartPage } from './bare-page.tsx'
import { bootstrap } from './bootstrap.tsx'
import { createQuietRoot } from './create-quiet-root.ts'
import { Disconnected, isTakingOver } from './failure/disconnected.tsx'
import { logEscapedErrors } from './failure/escaped-errors.ts'
import { StartUp } from './start-up.tsx'

logEscapedErrors()
const root = createQuietRoot(document.getElementById('root') as HTMLElement, {
  onCaughtError: reportError,
})
root.render(<StartPage />)
// Not awaited: whatever is loaded later imports this script, and would wait with it.
void run()

async function run(): Promise<void> {
  try {
    const [{ device, ended }] = await Promise.all([
      connectDevice({ takeOver: isTakingOver() }),
      loadAppLocalizations(resolveLocale(undefined, navigator.languages)),
    ])
    root.render(<StartUp device={device} app={bootstrap(device)} />)
    root.render(<Disconnected openElsewhere={(await ended) === 'taken over'} />)
  } catch (error) {
    commonPrint.log(`Connecting failed: ${compactError(error)}`, 'warning')
    root.render(
      <Disconnected
        openElsewhere={error instanceof DeviceError && error.code === 'another-page'}
      />,
    )
  }
}
