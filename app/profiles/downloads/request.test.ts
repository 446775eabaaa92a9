/*
 * Checks what a text download yields under many conditions, from a good answer to a broken one.
 * Local servers play each situation, and `outcomeOf` reduces the result to the text or to the
 * sentence that a person would read. Comparing sentences covers both the request and the
 * translation of its error. Further tests cover the way through the core, the time limit, and
 * certificates that are not checked.
 */
import { once } from 'node:events'
import type { RequestListener } from 'node:http'
import { createServer } from 'node:net'
import { expect, test, vi } from 'vitest'
import { testCore } from '../../../host/core/testing/test-core.ts'
import { listen, testServer } from '../../../host/testing/test-server.ts'
import { CertificateAuthority } from '../../../service/http/certificate.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { AppSettingProps } from '../../settings/app-setting-props.ts'
import { NetworkProps } from '../../settings/network-props.ts'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { type Override, override } from '../../state/container/container.ts'
import { coreCarriesTrafficProvider } from '../../state/machine/http-client.ts'
import {
  appSettingProvider,
  networkSettingProvider,
  patchClashConfigProvider,
} from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { getTextResponseForUrl } from './request.ts'

const page: RequestListener = (_, response) => response.end('the text')
const authority = new CertificateAuthority('Torvane test root')

/** Downloads a text. Returns that or, after a failure, the sentence for the person. */
async function outcomeOf(url: string, settings: Override[] = [], origins: [string, number][] = []) {
  // Maps a made-up host name to a local port and has the test root trusted for it, so HTTPS can be
  // tried without a real domain.
  const localOrigins = new Map(
    origins.map(([host, port]) => [host, { port, root: authority.root }]),
  )
  // A new container for each call keeps the settings of one download from reaching the next.
  const { read } = await testContainer(settings, { localOrigins })
  return getTextResponseForUrl(url, read).catch((error) =>
    userFacingErrorMessage(error, currentAppLocalizations.value),
  )
}

test('a download gives its text, or the sentence that fits what happened', async () => {
  const day = 86_400_000
  // Valid from nine days ago until two days ago. The root is trusted and the name fits, so the
  // dates are the only reason to refuse it.
  const lastWeek = { from: new Date(Date.now() - 9 * day), until: new Date(Date.now() - 2 * day) }
  const good = await testServer(page, authority.issue(['good.test']))
  const expired = await testServer(page, authority.issue(['expired.test'], lastWeek))
  const origins: [string, number][] = [
    ['good.test', good],
    ['expired.test', expired],
  ]
  // Promises 100 bytes, sends 8 and closes the connection. The shortened text must count as a
  // failure and not as the content.
  const lying = await testServer((_, response) => {
    response.writeHead(200, { 'content-length': 100 }).write('the text', () => response.destroy())
  })
  // Answers with a switch to another protocol that nobody asked for, so no usable response ever
  // arrives.
  const otherProtocol = await testServer(({ socket }) => {
    socket.end('HTTP/1.1 101 Switching Protocols\r\nConnection: upgrade\r\nUpgrade: other\r\n\r\n')
  })
  const gone = await testServer((_, response) => response.writeHead(410).end())

  const texts = currentAppLocalizations.value
  expect(await outcomeOf(`http://127.0.0.1:${await testServer(page)}`)).toBe('the text')
  expect(await outcomeOf('https://good.test', [], origins)).toBe('the text')
  expect(await outcomeOf('https://expired.test', [], origins)).toBe(texts.networkTlsError)
  // The same server that worked above is now reached by its IP address. The certificate names only
  // good.test, and no root is handed over this time.
  expect(await outcomeOf(`https://127.0.0.1:${good}`)).toBe(texts.networkTlsError)
  expect(await outcomeOf(`http://127.0.0.1:${lying}`)).toBe(texts.networkConnectionError)
  expect(await outcomeOf(`http://127.0.0.1:${otherProtocol}`)).toBe(texts.networkConnectionError)
  expect(await outcomeOf(`http://127.0.0.1:${gone}`)).toBe(texts.networkNotFoundError(410))
  // A label in a host name may have at most 63 characters, so one of 64 cannot be looked up.
  expect(await outcomeOf(`http://${'x'.repeat(64)}.test`)).toBe(texts.networkHostLookupError)
  expect(await outcomeOf('')).toBe(texts.networkRequestFailed('Not an address of the web'))
})

test('a download goes through the core with the password that it asks for', async () => {
  const url = `http://localhost:${await testServer(page)}`
  // The core sends everything on directly, so the page is reached as soon as the core accepts the
  // login.
  const { port: mixedPort } = await testCore({
    rules: ['MATCH,DIRECT'],
    authentication: ['me:p@ss;word'],
  })
  // All three settings are needed: the switch that sends traffic through the core, the port it
  // listens on, and the login. The @ and the semicolon in the right password check that special
  // characters arrive unchanged.
  const withPassword = (password: string) => [
    override(coreCarriesTrafficProvider, true),
    override(patchClashConfigProvider, { ...PatchClashConfig.defaults, mixedPort }),
    override(networkSettingProvider, {
      ...NetworkProps.defaults,
      authentication: { enable: true, username: 'me', password },
    }),
  ]
  expect(await outcomeOf(url, withPassword('p@ss;word'))).toBe('the text')
  const { networkConnectionError } = currentAppLocalizations.value
  // Only the password differs from the call before, so a refusal must come from the core and not
  // from the page.
  expect(await outcomeOf(url, withPassword('another'))).toBe(networkConnectionError)
})

test('a server that never answers ends the download after 20 seconds', async () => {
  // Accepts connections and stays silent. The empty handler is needed because a socket error
  // without a listener would be thrown when the client gives up.
  const silent = createServer((socket) => void socket.on('error', () => {}))
  const port = await listen(silent)
  // Only these two functions are faked, so the sockets go on working in real time. This has to
  // happen before the download starts, or its timeout would run on the real clock.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const outcome = outcomeOf(`http://127.0.0.1:${port}`)
  // Moving the clock earlier could miss a timeout that is not yet set. The connection shows that
  // the request is under way.
  await once(silent, 'connection')
  vi.advanceTimersByTime(20_000)
  expect(await outcome).toBe(currentAppLocalizations.value.networkTimeoutError)
})

test('a person who has switched the check of certificates off is only warned', async () => {
  const warnings = watchWarnings()
  // The certificate fits the address, but no root is handed over, so the unknown issuer is what
  // the warning is about.
  const port = await testServer(page, authority.issue(['127.0.0.1']))
  const unchecked = { ...AppSettingProps.defaults, checkCertificate: false }
  const url = `https://127.0.0.1:${port}`
  expect(await outcomeOf(url, [override(appSettingProvider, unchecked)])).toBe('the text')
  // The download succeeds, yet the exception must leave a trace that names the server and the
  // issuer.
  expect(warnings).toEqual([
    `untrusted certificate for 127.0.0.1:${port} issued by CN=Torvane test root, check: false`,
  ])
})
