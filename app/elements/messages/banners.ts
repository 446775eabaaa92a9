import { BannerQueue } from '../../../kit/banners/banner-queue.ts'
import { derive } from '../../state/container/provide.ts'

/** What `dialogsProvider` tells for a moment, and the root of the app shows. */
export const bannersProvider = derive(
  ({ onDispose }) => {
    const banners = new BannerQueue()
    onDispose(() => banners.dispose())
    return banners
  },
  { keepAlive: true },
)
