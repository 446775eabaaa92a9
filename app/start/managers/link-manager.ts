import { appLink, installConfigUrl, isActivation } from '../../common/addresses/app-link.ts'
import { commonPrint } from '../../common/log/log.ts'
import { followMachine } from '../../common/machine/follow-machine.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { deviceProvider } from '../../state/machine/device.ts'

export interface LinkHandlers {
  /** Called for a link that only brings the app to the foreground. */
  onActivate?: () => void
  /** Called for any other link, before `onConfigUrl`. */
  onLink: (link: URL) => void
  /** Called if the link contains the URL of a profile to install. */
  onConfigUrl?: (url: string) => void
}

/** Receives links that open the app. */
export class LinkManager extends Notifier<void> {
  #stop: (() => void) | undefined

  protected override build(): void {
    this.onDispose(() => this.destroy())
  }

  /** Replaces the handlers, and passes the new ones all links that have arrived before. */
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
