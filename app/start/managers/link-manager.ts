import { appLink, installConfigUrl, isActivation } from '../../common/addresses/app-link.ts'
import { commonPrint } from '../../common/log/log.ts'
import { followMachine } from '../../common/machine/follow-machine.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { deviceProvider } from '../../state/machine/device.ts'

export interface LinkHandlers {
  /** The link only brings the app forward. */
  onActivate?: () => void
  /** Any other link, before what it may offer. */
  onLink: (link: URL) => void
  /** The link offers the profile at the address. */
  onConfigUrl?: (url: string) => void
}

/** Takes the links that lead into the app. */
export class LinkManager extends Notifier<void> {
  #stop: (() => void) | undefined

  protected override build(): void {
    this.onDispose(() => this.destroy())
  }

  /** Links that came before are told now. Whoever listened before hears no more. */
  initAppLinksListen(handlers: LinkHandlers): void {
    this.destroy()
    const { links } = this.read(deviceProvider)
    const take = (text: string) => sort(appLink(text), handlers)
    this.#stop = followMachine('links', (signal) => links.follow(take, signal))
  }

  destroy(): void {
    this.#stop?.()
  }
}

function sort(link: URL | null, { onActivate, onLink, onConfigUrl }: LinkHandlers): void {
  if (!link) return
  if (isActivation(link)) return onActivate?.()
  onLink(link)
  commonPrint.log('external app link received')
  const offered = installConfigUrl(link)
  if (offered) onConfigUrl?.(offered)
}

export const linkManagerProvider = provide(LinkManager)
