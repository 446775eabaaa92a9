import { MessageException } from '../../common/exceptions.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { getTextResponseForUrl } from '../downloads/request.ts'
import { renewStored } from '../stored/renew-stored.ts'
import { type IconSet, type IconSetIcon, parseIconSet } from './icon-set.ts'
import { iconSetsProvider } from './icon-sets.ts'

export class IconSetsAction extends Notifier<void> {
  protected override build(): void {}

  /** Downloads the icons, and returns the stored set. */
  async sync(iconSet: IconSet): Promise<IconSet> {
    const download = async () => ({
      icons: await this.#download(iconSet.url),
      lastUpdateTime: new Date(),
    })
    const { renewed, stored } = await renewStored(iconSet, iconSetsProvider, download, this.ready)
    if (renewed) this.notifier(iconSetsProvider).put(renewed)
    return renewed ?? stored ?? iconSet
  }

  async #download(url: string): Promise<readonly IconSetIcon[]> {
    const text = await getTextResponseForUrl(url, this.read)
    try {
      return parseIconSet(text).icons
    } catch (cause) {
      throw new MessageException(currentAppLocalizations.value.invalidIconSet, { cause })
    }
  }
}

export const iconSetsActionProvider = provide(IconSetsAction)
