/*
 * Shows the published notices with a form for a new one, and turns the submitted form into a
 * notice. The field names in `showNotices` are the keys that `noticeOf` reads, so both have to
 * change together. The id and the time of publishing are left to the caller.
 */
import type { Accounts } from '../accounts.ts'
import { html } from '../pages/html.ts'
import { action, checkbox, choice, field, table, time } from '../pages/pieces.ts'
import type { Form } from '../pages/visit.ts'
import { wrongField } from '../programme.ts'
import { audiences, type Notice } from './notice.ts'

/**
 * Serve both as names of the checkboxes and as the values stored in `popup.triggers`.
 */
const triggers = ['launch', 'login', 'connect']

export const showNotices = (notices: readonly Notice[], accounts: Accounts) => html`
  <p class="muted">The app asks for notices when it comes back into view, when its list of them opens, and every 15 minutes while it is hidden with system notifications on.</p>
  ${action('publishNotice', 'Publish', [
    choice('For', 'audience', [...audiences, ...accounts.all.map(({ email }) => email)]),
    choice('Source', 'source', ['notice', 'system']),
    field('Title', 'title'),
    field('Summary', 'summary'),
    field('Text', 'text'),
    field('Address of a picture', 'picture'),
    choice('Leads to', 'type', ['none', 'store', 'client', 'web', 'url']),
    field('Route or address', 'target'),
    triggers.map((trigger) => checkbox(`Pops up at ${trigger}`, trigger)),
    choice('How often', 'frequency', ['once_device', 'daily', 'every_trigger']),
    checkbox('Must be acknowledged', 'required'),
  ])}
  ${table(
    ['Published', 'For', 'Title', 'Pops up'],
    notices.map(({ publishedAt, audience, title, popup }) => [
      time(publishedAt),
      audience,
      title,
      popup &&
        `${popup.triggers.join(', ')}: ${popup.mode === 'required' ? 'required' : popup.frequency}`,
    ]),
  )}`

/** Reads the notice that was entered in the back office. */
export function noticeOf(form: Form, accounts: Accounts): Omit<Notice, 'id' | 'publishedAt'> {
  // These defaults replace only missing fields; one sent empty stays an empty string.
  const { audience = 'everybody', source = 'notice', summary = '', text, picture } = form
  const { type = 'none', target, frequency = 'once_device', required } = form
  // A title of nothing but spaces is refused as well.
  const title = form.title?.trim()
  if (!title) throw wrongField('title', 'TITLE_MISSING', 'A notice needs a title.')
  const chosen = triggers.filter((trigger) => form[trigger])
  const mode = required ? 'required' : 'normal'
  // With "launch" and "connect" ticked and "daily" chosen, `popup` holds these two triggers and
  // mode "normal". With no trigger ticked there is no popup, whatever the frequency. An audience
  // outside the fixed three is looked up as an account.
  return {
    audience: audiences.includes(audience) ? audience : accounts.get(audience).email,
    source,
    title,
    summary,
    text,
    picture: picture || undefined,
    action: type === 'url' ? { type, url: target } : { type, route: target },
    popup: chosen.length > 0 ? { mode, frequency, triggers: chosen } : undefined,
  }
}
