import { DownloadFolder } from '../../common/machine/download-cache.ts'
import { derive } from '../container/provide.ts'
import { appPathProvider, deviceProvider } from './device.ts'
import { httpClientProvider } from './http-client.ts'

/** Keeps the pictures that lines, groups and notices name by their addresses. */
export const downloadCacheProvider = derive(
  ({ watch }) =>
    new DownloadFolder(
      watch(appPathProvider).downloadCachePath,
      watch(deviceProvider).files,
      watch(httpClientProvider),
    ),
  { keepAlive: true },
)
