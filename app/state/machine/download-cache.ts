import { DownloadFolder } from '../../common/machine/download-cache.ts'
import { derive } from '../container/provide.ts'
import { appPathProvider, deviceProvider } from './device.ts'
import { httpClientProvider } from './http-client.ts'

/** The cache for pictures of lines, groups and notices, by their URLs. */
export const downloadCacheProvider = derive(
  ({ watch }) =>
    new DownloadFolder(
      watch(appPathProvider).downloadCachePath,
      watch(deviceProvider).files,
      watch(httpClientProvider),
    ),
  { keepAlive: true },
)
