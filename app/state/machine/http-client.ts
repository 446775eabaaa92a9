import type { Http, HttpProxy, HttpRequest, UntrustedCertificate } from '../../../device/http.ts'
import { commonPrint } from '../../common/log/log.ts'
import { derive } from '../container/provide.ts'
import type { Access } from '../container/scope.ts'
import { safeModeProvider } from '../global-state.ts'
import {
  appSettingProvider,
  networkSettingProvider,
  patchClashConfigProvider,
} from '../settings.ts'
import { deviceProvider } from './device.ts'
import { uaProvider } from './package-info.ts'

/**
 * Sends requests as the device's other apps do: through the core while that carries traffic. Use the device's own
 * client to reach a server directly.
 */
export const httpClientProvider = derive(({ read }) =>
  createHttpClient(read(deviceProvider).http, read),
)

/** Whether the core carries traffic now. Overridden by the connection. */
export const coreCarriesTrafficProvider = derive(() => false)

/** Adds the present settings to each request. The request's own options take precedence. */
export function createHttpClient(http: Http, read: Access['read']): Http {
  const complete = (request: HttpRequest): HttpRequest => {
    const { acceptUntrusted = !read(appSettingProvider).checkCertificate } = request
    return {
      proxy: findProxy(read),
      onUntrusted: (certificate) => logUntrusted(certificate, !acceptUntrusted),
      ...request,
      acceptUntrusted,
      headers: { 'user-agent': read(uaProvider), ...request.headers },
    }
  }
  return {
    request: (request, signal) => http.request(complete(request), signal),
    download: (request, ...rest) => http.download(complete(request), ...rest),
  }
}

function findProxy(read: Access['read']): HttpProxy | undefined {
  if (read(safeModeProvider) || !read(coreCarriesTrafficProvider)) return undefined
  const { enable, username, password } = read(networkSettingProvider).authentication
  return {
    host: '127.0.0.1',
    port: read(patchClashConfigProvider).mixedPort,
    ...(enable && username && { user: username, password }),
  }
}

function logUntrusted({ host, port, issuer }: UntrustedCertificate, check: boolean): void {
  commonPrint.log(
    `untrusted certificate for ${host}:${port} issued by ${issuer}, check: ${check}`,
    'warning',
  )
}
