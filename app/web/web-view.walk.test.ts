/*
 * Walks through the web view as a person would, first with the played website and then with a
 * listener that echoes requests. The tests follow links, submit forms and provoke failures, and
 * compare what the frame shows with the links that left for the browser. Two of them also take the
 * length of the browser's history before and after, because the view must keep a history of its
 * own and add nothing to the browser's.
 */
import type { RequestListener } from 'node:http'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { openTerms, website } from './testing/open-terms.ts'

test('a person reads both legal texts, and goes on in the browser', async () => {
  const { page, app, frame, strike, links, followLink } = await openTerms()
  const heading = (name: string) => frame.getByRole('heading', { name, level: 1 }).waitFor()
  const follow = (name: string) => strike(frame.getByRole('link', { name }))
  const sheet = page.getByRole('dialog')
  const back = sheet.getByRole('button', { name: 'Back' })
  await heading('Terms of service')
  // Taken once the first document is shown, so that opening the sheet itself doesn't count.
  const entries = await page.evaluate(() => history.length)

  await follow('Any questions?')
  // The button exists only while there is an earlier entry, so its arrival shows that the followed
  // link was recorded.
  await back.waitFor()
  await follow('legal@')
  await follow('Privacy policy')
  await heading('Privacy policy')
  // Checked after the next page has shown, so that the click on the mail address has had time to
  // take effect.
  expect(links, 'mail is not opened').toEqual([])

  await follow('help desk')
  await (await followLink()).getByRole('heading', { name: 'Live chat' }).waitFor()
  // This opens the address of the present document. It is still the privacy policy, since the help
  // desk link left the view as it was.
  await app.press('Open in browser')
  await (await followLink()).getByRole('heading', { name: 'Privacy policy' }).waitFor()

  await back.click()
  await heading('Terms of service')
  // Two followed links lie before the policy and the mail address added none, so the second step
  // back empties the history and the button goes.
  await back.click()
  await back.waitFor({ state: 'detached' })
  expect(await page.evaluate(() => history.length)).toBe(entries)
  await app.hasFocus()
  await app.back()
  await sheet.waitFor({ state: 'detached' })

  await app.press('Privacy policy')
  // The key is pressed within the frame, so the sheet can close only through the page's `escape`
  // message.
  await strike(frame.getByRole('link', { name: 'legal@' }), 'Escape')
  await sheet.waitFor({ state: 'detached' })
})

/** Answers with a page that shows the request, and offers all ways to navigate. */
const echo: RequestListener = (request, response) =>
  void text(request).then((body) => {
    const { method, url = '' } = request
    // Ends the connection without any response, which the view reports as `WV_LOAD_connection`,
    // not as an HTTP status.
    if (url === '/broken') return response.destroy()
    if (url === '/away')
      return response.writeHead(302, { location: 'https://pay.torvane.example/zhs/' }).end()
    // For an upload this gives the file's name and its first line, such as `a.txt hello`. Other
    // bodies don't match and are shown as they were sent.
    const sent = /filename="(.*)"[^]*?\r\n\r\n(.*)/.exec(body)?.slice(1).join(' ') ?? body
    // The prefix also covers `/gone.png` and `/gone.html`, which each page embeds. Their 404 must
    // not fail the view; only that of the document itself does.
    if (url.startsWith('/gone')) return response.writeHead(404).end('Gone')
    response.writeHead(200, { 'content-type': 'text/html' })
    return response.end(`<!doctype html><h1>${method} ${url} ${sent}</h1>
      <script>localStorage.setItem("seen", "yes")</script><img src="/gone.png"><iframe src="/gone.html" hidden></iframe>
      <form action="/post" method="post"><input name="a" value="b c"><button name="by" value="me">Post</button></form>
      <form action="/find"><input name="q" value="x"><button>Find</button></form>
      <form action="/upload" method="post" enctype="multipart/form-data"><input type="file" name="f" onchange="form.submit()"></form>
      <button onclick="location.href = '/set'">Set</button>
      <button onclick="history.pushState(1, '', '/pushed')">Push</button>
      <button onclick="fetch('${website}/asked').then((r) => { document.querySelector('h1').textContent = 'Fetched ' + r.status })">Fetch</button>
      <button onclick="window.open('https://new.torvane.example/zhs/')">Window</button>
      <a href="/away">Away</a> <a href="/gone">Gone</a> <a href="/broken">Broken</a>`)
  })

test('forms, scripts and failures of a website leave the history of the app alone', async () => {
  const { page, app, frame, strike, links, errors } = await openTerms(echo)
  const shows = (name: string) => frame.getByRole('heading', { name, exact: true }).waitFor()
  const press = (name: string) => strike(frame.getByText(name, { exact: true }))
  await shows('GET /zhs/protocol/')
  const entries = await page.evaluate(() => history.length)

  // Push still shows `GET /set`, because `pushState` changes the address but loads nothing. Fetch
  // asks for the website's real origin and must be answered all the same.
  for (const [button, shown] of [
    ['Post', 'POST /post a=b+c&by=me'],
    ['Find', 'GET /find?q=x'],
    ['Set', 'GET /set'],
    ['Push', 'GET /set'],
    ['Fetch', 'Fetched 200'],
  ] as const) {
    await press(button)
    await shows(shown)
  }
  const file = { name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('hello') }
  await frame.locator('[type=file]').setInputFiles(file)
  await shows('POST /upload a.txt hello')
  // The entry before the upload is `/pushed`, recorded when the page reported its new address. Its
  // document has gone with its frame, so going back requests that address for the first time.
  await app.press('Back')
  await shows('GET /pushed')

  // The view asks for `/away` itself and is redirected to another origin. It then keeps the
  // present document and, as a person pressed the link, opens the target in the browser.
  await press('Away')
  await expect.poll(() => links).toEqual([expect.stringContaining('pay.torvane.example/zhs/')])
  await press('Window')
  await expect.poll(() => links[1]).toContain('new.torvane.example/zhs/')
  await shows('GET /pushed')

  for (const [link, code] of [
    ['Gone', 'WV_HTTP_404'],
    ['Broken', 'WV_LOAD_connection'],
  ] as const) {
    await press(link)
    await app.sees(code)
    await app.press('Retry')
    // Retry begins again with the first document, not with the page on which the link was pressed.
    await shows('GET /zhs/protocol/')
  }
  expect(await page.evaluate(() => history.length)).toBe(entries)
  // Changes the shared array in place and drops only the expected 404 messages, so that any other
  // error remains in it.
  errors.splice(0, Infinity, ...errors.filter((error) => !error.includes('status of 404')))
})

test('where the browser shows no such frame, the view offers the browser itself', async () => {
  const { page, app, followLink, errors } = await openTerms()
  // Stops only what the browser itself requests from the frame's local origin. The device still
  // fetches the document, so loading succeeds and the new frame stays silent until its timeout.
  await page.route(/\.localhost:/, (route) => route.abort())
  await app.press('Refresh')
  await app.sees('WV_LOAD_silent')
  // A silent frame is a failure with `needsBrowser`, which is what brings up this button.
  await app.press('Open in browser')
  await (await followLink()).getByRole('heading', { name: 'Terms of service' }).waitFor()
  errors.length = 0
})
