/*
 * Offers two ways to the devices page: a list row, and a function that other code can call with
 * its own container and navigator. The row calls that same function, so both pass the sign-in gate
 * before the page is pushed.
 */
import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { lazyPage } from '../../elements/pages/lazy-page.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import type { Access } from '../../state/container/scope.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { runPlatformLoginAction } from '../sign-in/gate.tsx'
import { platformDevicesProvider } from './devices.ts'
import { quotaFigure } from './labels.ts'

/**
 * The page's module is imported on demand, so showing the row doesn't load it.
 */
const PlatformDevicesPage = lazyPage(async () => (await import('./page.tsx')).PlatformDevicesPage)

/** Opens the devices of the account, after a sign-in where that is needed. */
export const openPlatformDevices = (access: Pick<Access, 'read'>, navigator: BaseNavigator) =>
  runPlatformLoginAction(access, navigator, () => navigator.push(() => <PlatformDevicesPage />))

/** The list row that opens the devices page and shows how many devices are signed in. */
export function DevicesEntry() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  // Null until a summary is loaded, so the row has no figure at first. Building the provider
  // queues the first load, so nothing has to be requested here.
  const figure = useProvider(
    platformDevicesProvider,
    ({ summary }) => summary && quotaFigure(summary, texts),
  )
  return (
    <ListItem.next
      leading={AppGlyphs.devices}
      title={texts.platformDevices}
      trailing={figure}
      onTap={() => void openPlatformDevices(container, navigator)}
    />
  )
}
