import { isOpenPage } from '../common/addresses/web-uri.ts'
import { logFailure } from '../common/log/log.ts'
import { getFileStreamV2 } from '../common/machine/download-cache.ts'
import { BlobImage } from '../elements/icons/blob-image.tsx'
import type { Bytes } from '../elements/icons/bytes-cache.ts'
import { decodeBitmap } from '../elements/icons/picture.ts'
import { family, load } from '../state/container/provide.ts'
import { useProvider } from '../state/container/use-provider.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { downloadCacheProvider } from '../state/machine/download-cache.ts'
import type { PlatformNotificationItem } from './item.ts'
import './picture.css'

/** The picture of a notice. It renders nothing until the picture is loaded, and if that fails. */
export function NoticePicture({ item }: { item: PlatformNotificationItem }) {
  const { value } = useProvider(pictureProvider(item.imageUrl ?? ''))
  return value ? <BlobImage blob={value} className="notice-picture" /> : null
}

const pictureProvider = family((url: string) =>
  load(async ({ read }) => {
    if (!isOpenPage(url)) return null
    const { files } = read(deviceProvider)
    try {
      let latest: string | undefined
      for await (const { path } of getFileStreamV2(read(downloadCacheProvider), url, limits)) {
        latest = path
      }
      const bytes = latest && (await files.readBytes(latest))
      return bytes ? await decodeBitmap(bytes as Bytes, maxSidePixels) : null
    } catch (failure) {
      logFailure('Reading the picture of a notice failed', failure)
      return null
    }
  }),
)

/** `publicOnly`, because the host sends the request, which could also reach this machine and the local network. */
const limits = { publicOnly: true, maxBodyBytes: 8 * 1024 * 1024 }
const maxSidePixels = 1680
