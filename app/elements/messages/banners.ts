import { BannerQueue } from '../../../kit/banners/banner-queue.ts'
import { derive } from '../../state/container/provide.ts'

/** The queue of banners, filled through `dialogsProvider` and shown by the root of the app. */
export const bannersProvider = derive(
  ({ onDispose }) => {
    const banners = new BannerQueue()
    onDispose(() => banners.dispose())
    return banners
  },
  { keepAlive: true },
)
