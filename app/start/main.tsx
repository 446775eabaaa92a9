import { createRoot } from 'react-dom/client'
import { connectDevice } from '../../device/client.ts'
import { DeviceError } from '../../device/device-error.ts'
import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { resolveLocale } from '../texts/locales.ts'
import { bootstrap } from './bootstrap.tsx'
import { Disconnected, isTakingOver } from './disconnected.tsx'
import { logEscapedErrors } from './escaped-errors.ts'
import { StartPage } from './start-page.tsx'
import { StartUp } from './start-up.tsx'

logEscapedErrors()
const root = createRoot(document.getElementById('root') as HTMLElement, {
  onCaughtError: reportError,
})
root.render(<StartPage />)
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
    <Disconnected openElsewhere={error instanceof DeviceError && error.code === 'another-page'} />,
  )
}
