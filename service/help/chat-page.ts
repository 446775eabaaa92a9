/*
 * Renders the chat window with its style and script inline. The hidden key field names the
 * conversation: the script sends it with each request and stores the one that comes back, so a
 * conversation begun by the first message goes on under its new key. Texts and pictures take the
 * same way through `send`, and what the service answers is what gets shown, the visitor's own
 * message included.
 */
import { page } from '../pages/frame.ts'
import { type Html, html } from '../pages/html.ts'

/** The chat as one self-contained HTML document, since the app gets it as text. */
export const chatPage = (title: string, key: string): Html =>
  page(
    title,
    html`${style}
    <div role="log" aria-label="Messages" tabindex="0">
      <p>How can we help? Write to us, or send a picture of what you see.</p>
    </div>
    <p role="alert"></p>
    <form action="/chat/" method="post">
      <input type="hidden" name="key" value="${key}">
      <input type="file" accept="image/png,image/jpeg" hidden>
      <button type="button" class="quiet" aria-label="Send a picture" title="Send a picture">+</button>
      <input name="text" aria-label="Message" placeholder="Message" autocomplete="off" maxlength="2000">
      <button>Send</button>
    </form>
    ${script}`,
  )

/**
 * The colours come from variables of the surrounding page. `min-height: 0` lets `main` shrink, so
 * that the messages scroll and the form stays in view.
 */
const style = html`<style>
body { display: flex; flex-direction: column; height: 100dvh }
main { display: flex; flex: 1; flex-direction: column; width: 100%; min-height: 0; margin: 1rem auto 0 }
h1 { margin-bottom: .5rem; font-size: 1.25rem }
[role=log] { display: flex; flex: 1; flex-direction: column; align-items: start; gap: .5rem; overflow-y: auto }
[role=log] > * { flex: none; max-width: 85%; margin: 0; border-radius: 1rem }
[role=log] > p { padding: .5rem .85rem; background: var(--card) }
[role=log] > img { max-height: 12rem; object-fit: cover }
[role=log] > .own { align-self: end; background: var(--accent); color: var(--card) }
[role=alert] { margin: .5rem 0 0 }
form { flex-wrap: nowrap; gap: .5rem; margin-top: .25rem }
[name=text] { flex: 1 }
</style>`

/**
 * This stands in a template literal, so a backtick or a dollar sign with a brace would end or
 * change it. Messages are set as `textContent`, which keeps markup in them from being run. After a
 * failure `send` returns undefined, and the typed text goes back into the field unless something
 * new stands there. `shrink` limits the longer side to 480 pixels: 1200 × 900 gives a scale of 0.4
 * and so 480 × 360, while smaller pictures keep their size.
 */
const script = html`<script>
const [log, trouble, form, chooser] = ['[role=log]', '[role=alert]', 'form', '[type=file]'].map((it) => document.querySelector(it))
const { key, text } = form.elements
function show({ isOwn, text, picture }) {
  const element = picture
    ? Object.assign(new Image(), { src: picture, alt: 'Your picture', onload: toEnd })
    : Object.assign(document.createElement('p'), { textContent: text })
  element.className = isOwn ? 'own' : ''
  log.append(element)
  toEnd()
}
function toEnd() {
  log.scrollTop = log.scrollHeight
}
async function send(read) {
  try {
    const body = new URLSearchParams({ key: key.value, ...(await read()) })
    const told = await (await fetch(form.action, { method: 'POST', body })).json()
    key.value = told.key
    told.messages.forEach(show)
    trouble.textContent = ''
    return true
  } catch {
    trouble.textContent = 'That did not get through. Please try again.'
  }
}
async function shrink(file) {
  const bitmap = await createImageBitmap(file)
  const scale = Math.min(1, 480 / Math.max(bitmap.width, bitmap.height))
  const [width, height] = [bitmap.width, bitmap.height].map((side) => Math.ceil(side * scale))
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  canvas.getContext('2d').drawImage(bitmap, 0, 0, width, height)
  return { picture: canvas.toDataURL('image/jpeg', 0.8) }
}
if (key.value) send(() => ({}))
form.onsubmit = async (event) => {
  event.preventDefault()
  const typed = text.value
  if (!typed.trim()) return
  text.value = ''
  if (!(await send(() => ({ text: typed })))) text.value ||= typed
}
form.querySelector('.quiet').onclick = () => chooser.click()
chooser.onchange = () => {
  const [file] = chooser.files
  chooser.value = ''
  if (file) send(() => shrink(file))
}
</script>`
