import { expect, test } from 'vitest'
import type { Http, HttpRequest } from '../../../device/http.ts'
import { override, StateContainer } from '../container/container.ts'
import { hold } from '../container/provide.ts'
import { safeModeProvider } from '../global-state.ts'
import {
  appSettingProvider,
  networkSettingProvider,
  patchClashConfigProvider,
} from '../settings.ts'
import { coreCarriesTrafficProvider, createHttpClient } from './http-client.ts'
import { packageInfoProvider } from './package-info.ts'

/** Creates a client that returns each request as the device receives it. */
function testClient(container: StateContainer) {
  const asked: HttpRequest[] = []
  const http = {
    request: async (request: HttpRequest) => {
      asked.push(request)
      return { status: 200, headers: [], body: new Uint8Array() }
    },
  }
  const client = createHttpClient(http as unknown as Http, container.read)
  return async (request: Partial<HttpRequest> = {}) => {
    await client.request({ url: 'https://torvane.test', ...request })
    return asked.at(-1) as HttpRequest
  }
}

test('each request uses the core’s proxy if the core carries traffic at that time', async () => {
  const core = hold(false)
  const container = new StateContainer([
    override(packageInfoProvider, { version: '1.2.0', buildNumber: '7' }),
    override(coreCarriesTrafficProvider, core),
  ])
  const { notifier } = container
  const ask = testClient(container)
  expect(await ask()).toMatchObject({
    proxy: undefined,
    acceptUntrusted: false,
    headers: { 'user-agent': 'Meta/1.19.33 Torvane/v1.2.0 Platform/android' },
  })

  notifier(core).set(true)
  notifier(patchClashConfigProvider).update((config) => ({ ...config, mixedPort: 7891 }))
  const proxy = { host: '127.0.0.1', port: 7891 }
  expect((await ask()).proxy).toEqual(proxy)

  const authentication = { enable: true, username: 'me', password: 'p@ss;word' }
  notifier(networkSettingProvider).update((props) => ({ ...props, authentication }))
  expect((await ask()).proxy).toEqual({ ...proxy, user: 'me', password: 'p@ss;word' })

  notifier(safeModeProvider).set(true)
  notifier(appSettingProvider).update((props) => ({ ...props, checkCertificate: false }))
  expect(await ask()).toMatchObject({ proxy: undefined, acceptUntrusted: true })
  expect(await ask({ acceptUntrusted: false })).toMatchObject({ acceptUntrusted: false })
})
