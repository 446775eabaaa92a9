import { DownloadFolder } from '../common/download-cache.ts'
import { appPathProvider, deviceProvider } from './device.ts'
import { httpClientProvider } from './http-client.ts'
import { derive } from './provide.ts'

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
