/*
 * Opens web views through a connected page and checks what the frame gets back and what reaches
 * the website. Each test starts with `openView`, which serves two websites on this machine,
 * records their requests in `asked` and returns helpers bound to one open view. `load` goes
 * through the device interface as the app does, while `ask` and `askAsFrame` send plain HTTP to
 * the view's address as a browser would. The view must be open before either is used, since its
 * origin is known from then on.
 */
import { once } from 'node:events'
import {
  type IncomingMessage,
  type OutgoingHttpHeaders,
  type RequestListener,
  type RequestOptions,
  request,
} from 'node:http'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import type { WantedDocument } from '../../device/web-views.ts'
import { serveHosts } from '../../service/http/serve-hosts.ts'
import { testCleanUp } from '../testing/test-device.ts'
import { connectPage, testHost } from '../testing/test-host.ts'

const home = 'https://www.site.test'

/** Opens a view of a website that answers so, beside another website. `asked` has the requests to both. */
async function openView(answer: RequestListener) {
  const cleanUp = testCleanUp()
  const asked: IncomingMessage[] = []
  // The second website is served too, so that a request which strays to it shows up in `asked`.
  const localOrigins = await serveHosts(
    ['www.site.test', 'other.test'],
    (request, response) => {
      asked.push(request)
      answer(request, response)
    },
    cleanUp,
  )
  const address = (await testHost({ localOrigins })).pageAddress()
  const { webViews } = (await connectPage(address)).device
  const serving = new AbortController()
  // `webViews.open` goes on for as long as the view is open, so the promise resolves from the
  // callback that gets the view's origin. A rejection counts if it comes before that.
  const open = (origin: string) =>
    new Promise<string>((resolve, reject) => {
      const visitor = { userAgent: 'A browser', languages: ['fr'] }
      webViews.open(origin, visitor, resolve, serving.signal).catch(reject)
    })
  const view = await open(home)
  const { host, port } = new URL(view)
  const load = (wanted: WantedDocument, within = view) =>
    webViews.load(within, wanted, serving.signal)
  // Connects to the loopback address and names the view in the `Host` header, by which its relay
  // is found, so the name needs no lookup. The path is sent as it is, which allows targets such as
  // `*` or a whole URL. Headers of the caller come last and can replace `host`.
  const ask = async (path: string, { headers, ...options }: RequestOptions = {}, body?: string) => {
    const sent = request({
      host: '127.0.0.1',
      port,
      path,
      agent: false,
      ...options,
      headers: { host, ...(headers as OutgoingHttpHeaders) },
    })
    // `once` also rejects when the request emits an error, and the `CONNECT` case relies on that.
    const [response] = (await once(sent.end(body), 'response')) as [IncomingMessage]
    return { status: response.statusCode, headers: response.headers, body: await text(response) }
  }
  // An iframe's navigation is cross-site to the view. The relay answers such a request from the
  // document that `load` kept, and otherwise with 403.
  const askAsFrame = (path: string) =>
    ask(path, { headers: { 'sec-fetch-mode': 'navigate', 'sec-fetch-site': 'cross-site' } })
  return {
    app: new URL(address).origin,
    view,
    asked,
    open,
    load,
    ask,
    askAsFrame,
    close: () => serving.abort(),
  }
}

test('reaches nothing but its own website, and nothing at all once it is closed', async () => {
  const { view, asked, open, load, ask, close } = await openView(({ url }, response) =>
    response.writeHead(url === '/away' ? 302 : 200, { location: 'https://other.test/' }).end(),
  )
  const { port } = new URL(view)
  // The first names a view that doesn't exist. The next two have targets that don't begin with a
  // slash, and the last three fail the check of the headers.
  const refused: [string, RequestOptions?][] = [
    ['/', { headers: { host: `guessed.localhost:${port}` } }],
    ['https://other.test/'],
    ['*', { method: 'OPTIONS' }],
    ['/', { method: 'POST', headers: { origin: 'https://other.test' } }],
    ['/', { headers: { 'sec-fetch-site': 'cross-site' } }],
    ['/worker.js', { headers: { 'service-worker': 'script' } }],
  ]
  for (const call of refused) expect((await ask(...call)).status, String(call[0])).toBe(403)
  // The size is merely declared, so the 413 has to come from the header, before a body is read.
  const huge = { method: 'POST', headers: { 'content-length': 2 ** 30 } }
  expect((await ask('/', huge)).status).toBe(413)
  await expect(ask('other.test:443', { method: 'CONNECT' })).rejects.toThrow()
  await expect(load({ url: 'https://other.test/' })).rejects.toThrow('one https origin')
  await expect(open('http://127.0.0.1:9090')).rejects.toThrow('one https origin')
  expect(asked).toEqual([])

  // Resolved as a relative URL this would lead to the other website. The relay appends it to the
  // home instead, so it stays a path there.
  await ask('//other.test/')
  // The frame gets an error for a redirect that leaves the home, whereas `load` reports where it
  // leads.
  expect((await ask('/away')).status).toBe(502)
  expect(await load({ url: `${home}/away` })).toMatchObject({ url: 'https://other.test/' })
  // The three are the double slash and `/away` twice.
  expect(asked.map(({ headers }) => headers.host)).toEqual(Array(3).fill('www.site.test'))

  close()
  // The relay is removed a little after the signal aborts, hence the polling.
  await expect.poll(async () => (await ask('/')).status).toBe(403)
})

test('reaches nothing on this machine', async () => {
  const { app, open, load } = await openView((_, response) => response.end())
  // The app's own address with another scheme is a well-formed https origin, so the view opens and
  // the failure comes with the first request.
  const home = app.replace('http:', 'https:')
  const loading = load({ url: home }, await open(home))
  await expect(loading).rejects.toThrow('Not a public https server')
})

test('keeps the cookies of the website itself, and speaks to it as to its own origin', async () => {
  const { view, asked, ask } = await openView(({ url }, response) => {
    // By the website's `Date`, `a` has one hour left and `c` has long expired. Other paths find no
    // entry and set no cookie.
    const cookies = {
      '/in': [
        'a=1; Path=/; Expires=Wed, 01 May 2024 13:00:00 GMT',
        'b=2=3; Path=/chat; HttpOnly',
        'c=4; Expires=Thu, 01 Jan 1970 00:00:00 GMT',
      ],
      '/out': ['a=; Path=/; Max-Age=0'],
    }[url!]
    // The website's clock is far behind this machine's.
    const date = 'Wed, 01 May 2024 12:00:00 GMT'
    response.writeHead(200, { date, ...(cookies && { 'set-cookie': cookies }) }).end()
  })
  // Cookies stay in the relay's jar and aren't handed to the browser.
  expect((await ask('/in')).headers).not.toHaveProperty('set-cookie')
  const headers = { origin: view, referer: `${view}/chat`, cookie: 'of=localhost', 'x-token': 't' }
  await ask('/chat/send', { method: 'POST', headers }, 'hello')
  // The cookie with the longer path comes first, and `b` keeps the second equals sign in its
  // value. The browser's own cookie is replaced.
  expect(asked[1]?.headers).toMatchObject({
    origin: home,
    referer: `${home}/chat`,
    cookie: 'b=2=3; a=1',
    'x-token': 't',
    'content-length': '5',
  })
  await ask('/out')
  await ask('/chatter')
  // `/out` has removed `a`, and `/chatter` isn't below `/chat`, so `b` doesn't match either.
  expect(asked[3]?.headers.cookie).toBeUndefined()
})

test('posts a form once, follows it within the home, and has the page ready for the frame', async () => {
  const { app, view, asked, load, askAsFrame } = await openView(({ url }, response) => {
    if (url === '/send') return response.writeHead(303, { location: '/done?n=1' }).end()
    response.writeHead(200, {
      'content-type': 'text/html',
      'x-frame-options': 'DENY',
      refresh: '0',
    })
    // In this encoding "é" is a single byte. `ask` reads the body as UTF-8, so the page must have
    // been converted by then.
    const page = `<!DOCTYPE html><meta charset="iso-8859-1"><img src="${home}/a.png">Café at ${home}`
    return response.end(Buffer.from(page, 'latin1'))
  })
  const form = { contentType: 'text/plain', body: new Uint8Array([65]) }
  // The redirect has no fragment of its own, so `#end` carries over from the first address.
  expect(await load({ url: `${home}/send#end`, form })).toEqual({
    status: 200,
    url: `${home}/done?n=1#end`,
    isPage: true,
  })
  const { headers, body } = await askAsFrame('/done?n=1')
  // The frame's request adds no third entry, as it is answered with the document fetched ahead.
  expect(asked.map(({ method, url }) => `${method} ${url}`)).toEqual([
    'POST /send',
    'GET /done?n=1',
  ])
  expect(body).toMatch(/^<!doctype html><script>/)
  // The address in the attribute now leads to the view, while the same address in the text is left
  // alone.
  expect(body).toContain(`<img src="${view}/a.png">Café at ${home}`)
  expect(headers['content-security-policy']).toContain(`frame-ancestors ${app}`)
  expect(headers['content-security-policy']).toContain('treat-as-public-address')
  expect(headers).not.toHaveProperty('x-frame-options')
  expect(headers).not.toHaveProperty('refresh')
})

test('has a page ready whose address ends in an empty query', async () => {
  const { load, askAsFrame } = await openView((_, response) => response.end('Found'))
  const { url } = await load({ url: `${home}/find?` })
  // A path that differed from the kept one would get an empty 403, so finding the text proves that
  // the two match.
  expect((await askAsFrame(url.slice(home.length))).body).toContain('Found')
})

test('lets no script run in a document that is no page', async () => {
  const { load, askAsFrame } = await openView((_, response) =>
    response.writeHead(200, { 'content-type': 'image/svg+xml' }).end('<svg/>'),
  )
  expect(await load({ url: `${home}/a.svg` })).toMatchObject({ isPage: false })
  // A bare `sandbox` without any allowances forbids scripts.
  expect((await askAsFrame('/a.svg')).headers['content-security-policy']).toMatch(/; sandbox$/)
})
