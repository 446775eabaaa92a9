/*
 * Starts real hosts on temporary folders and tests them from outside, with raw HTTP requests and
 * with connected pages. The first tests cover who gets an answer and with which headers; the later
 * ones cover taking over between pages, and how a host claims, cleans or refuses its data folder.
 * `statusOf` sends headers that a browser would set itself, and `write` makes the files that a
 * start should find.
 */
import { once } from 'node:events'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { get, type IncomingMessage, type RequestOptions, request } from 'node:http'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { devicePath, linkPath, protocolName, takeOverPath } from '../device/protocol.ts'
import { startHost } from './host.ts'
import { isBrowserOutside } from './loopback.ts'
import { AlreadyRunning, defaultDataFolder } from './storage/data-folder.ts'
import { asDataFolder, temporaryFolder } from './testing/test-device.ts'
import { connectPage, testHost } from './testing/test-host.ts'

/**
 * Makes a plain GET ask for a WebSocket, so a test can choose `Host`, `Origin` and the protocols
 * freely.
 */
const asSocket = {
  connection: 'upgrade',
  upgrade: 'websocket',
  'sec-websocket-version': '13',
  'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==',
}

/** The status with which a request to the host is answered; a socket that opens has 101. */
async function statusOf(origin: string, path: string, headers: Record<string, string> = {}) {
  const { hostname: host, port } = new URL(origin)
  const request = get({ host, port, path, headers })
  // A refusal comes as an ordinary response, but an accepted socket only as an upgrade. Waiting
  // for one of them would hang on the other.
  const answered = await Promise.race([once(request, 'response'), once(request, 'upgrade')])
  request.destroy()
  return (answered[0] as IncomingMessage).statusCode
}

test('only our own page reaches the machine', async () => {
  const host = await testHost()
  const { origin, host: place, hostname, port, hash } = new URL(host.pageAddress())
  // The secret travels as a second protocol name, taken from the address without its "#".
  const ours = {
    ...asSocket,
    host: place,
    origin,
    'sec-websocket-protocol': `${protocolName}, ${hash.slice(1)}`,
  }
  // As long as the real secret, because `hash` also counts the "#". So it is refused for its
  // content, not its length.
  const wrongSecret = `${protocolName}, ${'0'.repeat(hash.length - 1)}`
  const hostile = {
    'the page of another local port': { ...ours, origin: `http://${hostname}:${Number(port) + 1}` },
    'a page of another site': { ...ours, origin: 'https://example.com' },
    'a page without an origin': { ...ours, origin: 'null' },
    'our page under another name': {
      ...ours,
      host: `localhost:${port}`,
      origin: `http://localhost:${port}`,
    },
    'a name that was made to lead here': { ...ours, host: `evil.example:${port}` },
    'the wrong port': { ...ours, host: hostname },
    'no secret': { ...ours, 'sec-websocket-protocol': protocolName },
    'a wrong secret': { ...ours, 'sec-websocket-protocol': wrongSecret },
    'a short secret': { ...ours, 'sec-websocket-protocol': `${protocolName}, 0` },
  }
  // All of these come before the valid connection, while the key in `ours` is still unused.
  // Otherwise a used key could be the reason for the 403.
  for (const [who, headers] of Object.entries(hostile)) {
    for (const path of [devicePath, takeOverPath, linkPath]) {
      expect(await statusOf(origin, path, headers), who).toBe(403)
    }
  }
  // Valid headers don't help on a path that isn't one of the sockets'.
  expect(await statusOf(origin, '/elsewhere', ours)).toBe(403)
  expect(await statusOf(origin, devicePath, ours)).toBe(101)
  // The first connection used up the key, and `ours` still has the old one.
  expect(await statusOf(origin, devicePath, ours), 'the key of an address, again').toBe(403)
})

// Within Windows or ChromeOS, as on macOS, all starts share one.
test.runIf(process.platform === 'linux' && !isBrowserOutside())(
  'each start has an address of its own, where nobody can have left a service worker',
  async () => {
    const pages = [await testHost(), await testHost()].map((host) => new URL(host.pageAddress()))
    // Three different names: the two hosts differ from each other, and neither has the usual
    // 127.0.0.1.
    expect(new Set([...pages.map(({ hostname }) => hostname), '127.0.0.1']).size).toBe(3)
    for (const { origin, port } of pages)
      expect(await statusOf(origin, '/', { host: `127.0.0.1:${port}` })).toBe(403)
  },
)

test('the files of the page go to our own address only, and bring the strict policy', async () => {
  // This handler sets no headers, so the policy found below must come from the host.
  const host = await testHost({
    pages: () => (_, response) => response.end('page'),
  })
  const { port, origin } = new URL(host.pageAddress())
  // The files need no secret, only the right `Host`.
  const page = await fetch(origin)
  expect(await page.text()).toBe('page')
  expect(page.headers.get('content-security-policy')).toMatch(
    /default-src 'none'; script-src 'self' 'wasm-unsafe-eval';/,
  )
  // Without such a header, a browser doesn't let pages of other origins read the answer.
  expect([...page.headers.keys()].filter((name) => name.includes('allow-origin'))).toEqual([])
  expect(await statusOf(origin, '/', { host: `evil.example:${port}` })).toBe(403)
  expect((await fetch(origin, { method: 'POST', body: 'x' })).status).toBe(405)
})

test('no answer can be a document of our origin without the strict policy', async () => {
  const host = await testHost()
  const { hostname, port } = new URL(host.pageAddress())
  // Returns the status, and whether the policy forbids framing; undefined in second place would
  // mean that there is no policy at all.
  const ask = async (path: string, options: RequestOptions = {}) => {
    const sent = request({ host: hostname, port, path, ...options }).end()
    const [{ statusCode, headers }] = (await once(sent, 'response')) as [IncomingMessage]
    sent.destroy()
    return [statusCode, headers['content-security-policy']?.includes("frame-ancestors 'none'")]
  }
  expect(await ask('/none')).toEqual([404, true])
  expect(await ask('/', { method: 'POST' })).toEqual([405, true])
  expect(await ask('/', { headers: { host: hostname } })).toEqual([403, true])
  // This exceeds Node's default limit of 16 KiB for the head of a request. The host then drops the
  // socket, because Node's own answer would have no policy.
  await expect(ask(`/${'a'.repeat(20_000)}`), 'too large').rejects.toThrow('socket hang up')
})

test('nothing beside the built page is served', async () => {
  const host = await testHost()
  const { origin } = new URL(host.pageAddress())
  // `get` sends these paths as they are, whereas `fetch` would resolve the dots first. "/%" is no
  // valid escape, and must give a 404 rather than an error.
  for (const path of [
    '/../package.json',
    '/%2e%2e/package.json',
    '/..%2fpackage.json',
    '/none',
    '//',
    '/%',
  ]) {
    expect(await statusOf(origin, path), path).toBe(404)
  }
})

test('a second page is told of the first, and may take over', async () => {
  const host = await testHost()
  const first = await connectPage(host.pageAddress())
  // Read after the first page has connected, so the key is a fresh one and the refusal is due to
  // the other page.
  const address = host.pageAddress()
  await expect(connectPage(address)).rejects.toMatchObject({ code: 'another-page' })
  const held = Promise.withResolvers<void>()
  const lock = join((await first.device.system.directories()).data, 'a.lock')
  // The lock is held until the first page is cut off. The call may fail then, and without the
  // `catch` that would count as an unhandled rejection.
  first.device.files.lock(lock, held.resolve, new AbortController().signal).catch(() => {})
  // Taking over before the lock is held would prove nothing.
  await held.promise

  const second = await connectPage(host.pageAddress(), takeOverPath)
  expect(await first.ended).toBe('taken over')
  const again = new AbortController()
  // Aborts itself as soon as it has the lock. Nothing else aborts this signal, so "cancelled"
  // shows that the lock was free again.
  const heldAgain = second.device.files.lock(lock, () => again.abort(), again.signal)
  await expect(heldAgain, 'the first page’s calls have ended').rejects.toMatchObject({
    kind: 'cancelled',
  })
})

test('a host has its data folder for itself, and tells the next one where its page is', async () => {
  const dataFolder = join(temporaryFolder(), 'made', 'by the host')
  await startHost({ dataFolder })
  // Only the user has access, although the host had to make the parent folder as well.
  expect(statSync(dataFolder).mode & 0o777).toBe(0o700)
  // Turns the rejection into a value, because the address inside it is needed next.
  const refusal = await startHost({ dataFolder }).catch((error: unknown) => error)
  expect(refusal).toBeInstanceOf(AlreadyRunning)
  // The address from the refusal must lead to the first host, which is still running.
  const { device } = await connectPage((refusal as AlreadyRunning).pageAddress)
  await device.system.exit()
  // Starts only if the exit has given up the claim on the folder.
  await testHost({ dataFolder })
})

test('what a killed host left behind is gone after the next start, and nothing else', async () => {
  const dataFolder = asDataFolder(temporaryFolder())
  const leftovers = [
    'preferences.json.123.4.torvane-tmp',
    'profiles/providers/7/rules/ads.123.4.torvane-tmp',
    'torvane-temporary/download',
    // Left behind by older versions:
    'secrets.json.key.123.4.tmp',
    'profiles/395425409501499392.yaml.123.4.tmp',
    'temporary/temp1798343945123456abcdefgh',
  ]
  // Near misses: a name with too few or other parts, a stranger's file in a folder that is
  // cleaned, and the right ending in a place where the host doesn't write.
  const others = [
    'profiles/1.yaml',
    'profiles/report.2024.12.tmp',
    'temporary/mine',
    'mine/other.123.4.torvane-tmp',
    'profiles/link/other.123.4.torvane-tmp',
  ]
  mkdirSync(join(dataFolder, 'profiles'))
  // The link leads out of the data folder, and cleaning must not follow it.
  symlinkSync(temporaryFolder(), join(dataFolder, 'profiles/link'))
  for (const path of [...leftovers, ...others]) write(join(dataFolder, path))
  await testHost({ dataFolder })
  // One comparison for both halves: a leftover that stayed or another file that went would each
  // change the list.
  expect([...leftovers, ...others].filter((path) => existsSync(join(dataFolder, path)))).toEqual(
    others,
  )
})

// An installation without locks and the other program's folder both have a database.sqlite, so
// that name alone can't decide.
test.each<[what: string, files: string[], isTaken: boolean]>([
  ['nothing', [], true],
  ['the operator’s configuration', ['platform.json', 'platform.json.sig'], true],
  ['what a host writes after its folder was deleted', ['service.json'], true],
  ['what systems put there', ['.DS_Store', 'lost+found/file'], true],
  ['an installation', ['host.lock', 'preferences.json', 'profiles/1.yaml'], true],
  ['an installation whose locks were deleted', ['last-exit', 'database.sqlite'], true],
  ['the files of another program', ['config.yaml', 'database.sqlite', 'profiles/1.yaml'], false],
  ['one hidden file', ['.profile'], false],
])('a folder with %s is taken or left alone', async (_, files, isTaken) => {
  const folder = temporaryFolder()
  // The host is given a link, so it has to judge the folder behind it.
  const link = join(temporaryFolder(), 'link')
  symlinkSync(folder, link)
  for (const file of files) write(join(folder, file))
  // Open to others at first, so that a refused start which had already restricted the folder would
  // be noticed below.
  chmodSync(folder, 0o755)
  const before = readdirSync(folder, { recursive: true })
  const start = testHost({ dataFolder: link })
  if (isTaken) return await expect(start).resolves.toBeDefined()
  // The message must also name the option for choosing another folder. The `s` flag lets the
  // pattern run across line breaks.
  await expect(start).rejects.toThrow(/has other files.*--data/s)
  // A refusal leaves no trace, neither a lock file nor a changed mode.
  expect(readdirSync(folder, { recursive: true })).toEqual(before)
  expect(statSync(folder).mode & 0o777).toBe(0o755)
})

// On other systems, this would be the developer's own folder.
test.runIf(process.platform === 'linux')('the default folder is always ours', async () => {
  // Must come before `defaultDataFolder`, which would otherwise lead to the real folder of whoever
  // runs the test.
  vi.stubEnv('XDG_DATA_HOME', temporaryFolder())
  onTestFinished(() => void vi.unstubAllEnvs())
  const dataFolder = defaultDataFolder()
  // None of the host's own marks, such as host.lock or last-exit, is there; the place alone is
  // enough.
  write(join(dataFolder, 'database.sqlite'))
  await expect(testHost({ dataFolder })).resolves.toBeDefined()
})

/**
 * Makes missing parents too. The file stays empty, because these tests look at names only.
 */
function write(path: string): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, '')
}
