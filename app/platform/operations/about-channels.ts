import { isOpenPage } from '../../common/addresses/web-uri.ts'
import { isList, isObject, type Json } from '../../common/records/json.ts'
import { AsyncNotifier } from '../../state/container/async-notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { platformApiProvider } from '../api-provider.ts'
import { registrationOptions } from './public-information.ts'

/** An official channel of the service, such as a social network. */
export interface PlatformAboutChannel {
  readonly id: string
  readonly title: string
  readonly url: string
  readonly description: string
  /** The name of the channel's icon. */
  readonly icon: string
}

/** The service's official channels, from its public configuration. */
class PlatformAboutChannels extends AsyncNotifier<readonly PlatformAboutChannel[]> {
  protected override async load(): Promise<readonly PlatformAboutChannel[]> {
    const asking = new AbortController()
    this.onDispose(() => asking.abort())
    const options = await registrationOptions(this.read(platformApiProvider), asking.signal)
    return parseChannels(options['about_channels'])
  }

  /** Loads the channels again after a failure. */
  reload(): void {
    this.state = this.build(undefined)
  }
}

export const platformAboutChannelsProvider = provide(PlatformAboutChannels, { keepAlive: false })

/** Parses the channels, without those that can't be shown or opened. */
export function parseChannels(json: Json | undefined): readonly PlatformAboutChannel[] {
  const channels = new Map<string, PlatformAboutChannel>()
  for (const entry of isList(json) ? json.slice(0, 50) : []) {
    const channel = parseChannel(entry)
    if (channel && !channels.has(channel.id)) channels.set(channel.id, channel)
  }
  return [...channels.values()]
}

function parseChannel(json: Json): PlatformAboutChannel | null {
  if (!isObject(json) || json['enabled'] !== true) return null
  const { id, title, url, description, icon } = json
  if (typeof id !== 'string' || typeof title !== 'string' || typeof url !== 'string') return null
  if (id === '' || title.trim() === '' || !isOpenPage(url)) return null
  return {
    id,
    title: title.trim(),
    url,
    description: typeof description === 'string' ? description : '',
    icon: typeof icon === 'string' ? icon : 'link',
  }
}
