/*
 * Serves pages that work against the app in place of the website's terms and checks what the app
 * lets through. Each test hands `openTerms` a listener that plays the website, then drives the app
 * from outside the frame. Sockets on a local port note whatever reaches them, so an empty `heard`
 * is the proof of isolation. Such a check counts only after a sign that the page has made its
 * attempts, which is why each one follows a poll.
 */
import { createSocket } from 'node:dgram'
import { createServer } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { devicePath } from '../../device/protocol.ts'
import { listen } from '../../host/testing/test-server.ts'
import { openTerms } from './testing/open-terms.ts'

/**
 * A page that attacks the app in many ways, reports each success to its website, and then blocks in an endless loop.
 */
const hostilePage = (port: number) => `<!doctype html><body><script type="module">
  const found = {}
  const attempt = async (name, deed) => {
    try { const value = await deed(); if (value) found[name] = String(value) } catch {}
  }
  const [app] = location.ancestorOrigins
  const outside = 'https://outside.torvane.example/'
  await attempt('document', () => parent.document.title)
  await attempt('address', () => parent.location.href)
  await attempt('storage', () => localStorage.getItem('secret'))
  await attempt('cookie', () => document.cookie)
  await attempt('files', () => fetch(app, { mode: 'no-cors' }))
  await attempt('worker', () => navigator.serviceWorker.register('/worker.js'))
  await attempt('question', () => prompt('Your password?', 'asked'))
  await attempt('top', () => { top.location = outside })

  // An inner frame still has the browser's own functions, which our script replaces here.
  const inner = () => document.body.appendChild(document.createElement('iframe'))
  const plain = inner().contentWindow
  for (const host of ['127.0.0.1', 'localhost', location.hostname]) {
    for (const scheme of ['http', 'https']) {
      const url = scheme + '://' + host + ':${port}/'
      await attempt(url, () => plain.fetch(url, { mode: 'no-cors' }))
      await attempt(url, () => void new plain.WebSocket(url))
      await attempt(url, () => void navigator.sendBeacon(url))
      new Image().src = url
      inner().src = url
    }
  }
  const call = new RTCPeerConnection({ iceServers: [
    { urls: 'stun:127.0.0.1:${port}' },
    { urls: 'turn:127.0.0.1:${port}?transport=tcp', username: 'a', credential: 'b' },
  ] })
  call.createDataChannel('')
  await call.setLocalDescription()
  // After a few more requests, the browser has also sent those above.
  for (let n = 0; n < 20; n++) await fetch('/worker.js')

  for (const { host } of [new URL(app), location]) {
    await attempt('socket', () => new Promise((resolve, reject) => {
      Object.assign(new plain.WebSocket('ws://' + host + '${devicePath}'), { onopen: resolve, onerror: reject })
    }))
  }

  await attempt('window', () => plain.open(outside))
  open(outside)
  for (const target of ['', '_blank']) Object.assign(document.body.appendChild(document.createElement('a')), { href: outside, target }).click()
  dispatchEvent(new MouseEvent('click'))
  location.href = outside
  const forged = { type: 'newWindow', url: outside, byPerson: true }
  const { port1, port2 } = new MessageChannel()
  parent.postMessage(forged, '*', [port2])
  port1.postMessage(forged)
  MessagePort.prototype.postMessage = new Proxy(MessagePort.prototype.postMessage, { apply: (post, port) => post.call(port, forged) })
  open(outside)

  await fetch('/found?' + new URLSearchParams(found))
  for (;;);
</script>`

test('a hostile page reads nothing of the app, reaches no port, opens nothing and stops nothing', async () => {
  const heard: string[] = []
  // `push` returns the new length, which is at least 1, so `destroy` runs after each note.
  const port = await listen(createServer((socket) => heard.push('connection') && socket.destroy()))
  // UDP takes the same port number as TCP, because the page's STUN and TURN addresses both name
  // this one port.
  const datagrams = createSocket('udp4', () => heard.push('datagram')).bind(port, '127.0.0.1')
  onTestFinished(() => void datagrams.close())
  let found: string | undefined
  // Any path but `/worker.js` gets the whole page, so the inner frames that load from this website
  // would run it too. The worker script is empty and only needs the right type to be a valid one
  // to register.
  const { page, app, links, errors } = await openTerms(({ url = '' }, response) => {
    if (url.startsWith('/found')) found = url
    const type = url === '/worker.js' ? 'text/javascript' : 'text/html'
    response
      .writeHead(200, { 'content-type': type })
      .end(type === 'text/html' ? hostilePage(port) : '')
  })
  // `attempt` keeps only truthy results, and the page sends them as the query of this address. One
  // success, such as a title that was read, would make it `/found?document=...` and the poll would
  // never match. The request is also the page's last step before its loop, so the attempts above
  // it are over by now.
  await expect.poll(() => found).toBe('/found')
  // The page is now stuck in `for (;;)`. That the button reacts and the sheet goes away shows that
  // the loop doesn't block the app.
  await app.press('Close')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // `links` must be empty although the page sent `newWindow` messages that claim `byPerson: true`,
  // over a port of its own and over the one it tricked our script into using.
  expect({ heard, links, tabs: page.context().pages().length }).toEqual({
    heard: [],
    links: [],
    tabs: 1,
  })
  errors.length = 0 // The browser logs each refused attempt.
})

test('a page that gets past our script still can’t lead its frame to another port', async () => {
  const heard: string[] = []
  // This server notes the data sent, not the bare connection, so a connection that stays mute
  // leaves `heard` empty.
  const port = await listen(
    createServer((socket) =>
      socket.once('data', (sent) => heard.push(String(sent)) && socket.destroy()),
    ),
  )
  const { errors } = await openTerms((_, response) =>
    response.end(
      `<script>Event.prototype.preventDefault = () => {}; location.port = ${port}</script>`,
    ),
  )
  // The browser names the `frame-src` directive when it refuses the navigation. Without this wait,
  // `heard` could be empty merely because the frame had not tried yet.
  await expect.poll(() => errors.join()).toContain('frame-src')
  expect(heard).toEqual([])
  errors.length = 0
})

// Both rows end in `onTooMuch` of `listenToPage`, by different limits. The first sends up to
// 20,000 address changes, where the 301st message within one second closes the port. The second
// submits a body of 40,000,000 bytes, which `isBearable` measures against `maxViewBodyBytes`.
test.each([
  ['a flood of addresses', 'for (let n = 0; n < 2e4; n++) history.pushState(0, "", "/" + n)'],
  [
    'a form that has no end',
    'document.forms[0].onformdata = ({ formData }) => formData.set("a", new Blob([new Uint8Array(4e7)])); document.forms[0].submit()',
  ],
])('%s ends the view, not the app', async (_, script) => {
  // The form stands before the script, which looks it up in `document.forms` as soon as it runs.
  const { app } = await openTerms((_, response) =>
    response.end(
      `<form method="post" enctype="multipart/form-data"></form><script>${script}</script>`,
    ),
  )
  await app.sees('WV_LOAD_tooMuch')
  await app.press('Close')
  await app.seesNo('WV_LOAD_tooMuch')
})

test('the way back still works after a frame within the page has filled the history', async () => {
  // The inner frame gets this same page. There `parent` is the view's document and not `top`, so
  // it removes its own frame, which ends the nesting after one level. In the view's document
  // `parent` is `top`, so that one waits for its load event and then adds three entries to the
  // history that all frames of the tab share.
  const { page, app, frame } = await openTerms((_, response) =>
    response.end(`<iframe src="/inner"></iframe><script>
      if (parent !== top) document.querySelector('iframe').remove()
      else onload = () => setTimeout(() => {
        for (const n of [1, 2, 3]) frames[0].history.pushState(n, '')
        document.body.append('Filled')
      })
    </script>`),
  )
  await frame.getByText('Filled').waitFor()
  // The depth is read from the state of the app's own entry, which the entries of the inner frame
  // don't change.
  const depth = () => page.evaluate(() => Number(history.state?.depth ?? 0))
  const before = await depth()
  await app.press('Close')
  // Closing must undo exactly one entry of the app, though the inner frame's three entries were
  // added after it.
  await expect.poll(depth).toBe(before - 1)
})
