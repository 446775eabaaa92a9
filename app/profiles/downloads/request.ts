import type { HttpHead } from '../../../device/http.ts'
import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { derive } from '../../state/container/provide.ts'
import type { Access } from '../../state/container/scope.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { httpClientProvider } from '../../state/machine/http-client.ts'

type Read = Access['read']

/** Downloads a subscription to a file, and decrypts it where the service encrypted it. */
export async function getFileResponseForUrl(
  url: string,
  path: string,
  read: Read,
): Promise<HttpHead> {
  try {
    const managed = read(downloadManagedProvider)(url, path)
    const head = await (managed ?? read(httpClientProvider).download({ url, timeout }, path))
    await read(deviceProvider).files.decodeSubscriptionContent(path, url)
    return head
  } catch (error) {
    throw logged('getFileResponseForUrl', error)
  }
}

export async function getTextResponseForUrl(url: string, read: Read): Promise<string> {
  try {
    const { body } = await read(httpClientProvider).request({ url, timeout })
    return new TextDecoder().decode(body)
  } catch (error) {
    throw logged('getTextResponseForUrl', error)
  }
}

/** Downloads a subscription of the commercial service; undefined for any other URL. */
export type DownloadManaged = (url: string, path: string) => Promise<HttpHead> | undefined

/** Overridden by the account, which knows the service and the session. */
export const downloadManagedProvider = derive((): DownloadManaged => () => undefined)

/** In milliseconds. */
const timeout = 20_000

function logged(operation: string, error: unknown): unknown {
  commonPrint.log(`${operation} error ${compactError(error)}`, 'warning')
  return error
}
