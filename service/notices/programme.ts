/*
 * Stores the notices and each reader's marks, and serves them to the API, with a picture page and
 * a back office section beside it. New notices come from the `notice` event or the office form,
 * and both go through `publish`. A feed filters the one shared list by reader and joins that
 * reader's marks at that moment, so a notice is stored once however many people see it.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { day } from '../clock.ts'
import { givePlan, plans } from '../plans.ts'
import { type OperationRequest, programme, Refusal } from '../programme.ts'
import { firstNotices, picturePath } from './first-notices.ts'
import { isFor, type Notice } from './notice.ts'
import { noticeOf, showNotices } from './office.ts'

/** Announcements and alerts, and what each account has read and acknowledged of them. */
export const noticesProgramme = programme(({ accounts, clock, keep, news, origins }) => {
  const kept = keep('notices', {
    /** The newest first. */
    notices: firstNotices(clock.now(), origins.website),
    /** Who has read what: by the reader's e-mail address, and then by the id of the notice. */
    marks: {} as Record<string, Record<string, 'read' | 'acknowledged'>>,
  })

  // The id and the time come after the spread, so they win over fields of the same name. Adding at
  // the front keeps the newest first without sorting.
  const publish = (notice: Omit<Notice, 'id' | 'publishedAt'>) =>
    kept.notices.unshift({ ...notice, id: randomUUID(), publishedAt: clock.now() })

  news.on('notice', ({ email }, { title, text }) =>
    publish({ audience: email, source: 'system', title, summary: text }),
  )

  const noticesFor = (email?: string) => kept.notices.filter((notice) => isFor(notice, email))

  function feed(email?: string) {
    // A guest has no address and a new reader has no entry yet. Both get an empty object, so
    // everything counts as unread.
    const marks = (email && kept.marks[email]) || {}
    // Either mark makes a notice read, so an acknowledged one isn't counted as unread.
    const items = noticesFor(email).map((notice) => ({
      id: notice.id,
      source: notice.source,
      priority: notice.priority,
      title: notice.title,
      summary: notice.summary,
      content_text: notice.text,
      image_url: notice.picture,
      published_at: notice.publishedAt,
      updated_at: notice.publishedAt,
      action: notice.action,
      popup: notice.popup,
      read: notice.id in marks,
      acknowledged: marks[notice.id] === 'acknowledged',
    }))
    return {
      items,
      unread_count: items.filter(({ read }) => !read).length,
      server_time: clock.now(),
    }
  }

  function markRead({ session }: OperationRequest, isMeant: (id: string) => boolean) {
    const marks = (kept.marks[session.account.email] ??= {})
    // An existing mark stays, so reading a notice again never turns `acknowledged` back into
    // `read`. Ids of notices that aren't for this reader are passed over silently.
    for (const { id } of noticesFor(session.account.email)) if (isMeant(id)) marks[id] ??= 'read'
    return true
  }

  return {
    seed: () =>
      accounts.seed('popups', (account) =>
        givePlan(account, plans.premium, clock.now(), clock.now() + 365 * day),
      ),
    operations: {
      'GET guest/notification/fetch': () => feed(),
      'GET user/notification/fetch': ({ session }) => feed(session.account.email),
      'POST user/notification/read': (asked) => {
        const ids = asked.data.item_ids
        return markRead(asked, (id) => Array.isArray(ids) && ids.includes(id))
      },
      'POST user/notification/read-all': (asked) => markRead(asked, () => true),
      'POST user/notification/ack': ({ data, session }) => {
        const { email } = session.account
        // Searches only this reader's notices, so the id of somebody else's gets the same 404 as
        // an unknown one.
        const notice = noticesFor(email).find(({ id }) => id === data.item_id)
        if (!notice) throw new Refusal(404, 'NOTICE_UNKNOWN', 'There is no such notice.')
        kept.marks[email] = { ...kept.marks[email], [notice.id]: 'acknowledged' }
        return true
      },
    },
    pages: {
      [`GET ${picturePath}`]: () => ({
        type: 'image/webp',
        content: readFileSync(new URL('cities.webp', import.meta.url)),
      }),
    },
    office: {
      title: 'Notices',
      show: () => showNotices(kept.notices, accounts),
      actions: {
        publishNotice(form) {
          const notice = noticeOf(form, accounts)
          publish(notice)
          return `"${notice.title}" is published for ${notice.audience}.`
        },
      },
    },
  }
})
