/*
 * Supplies the notices that a new service starts with, dated backwards from `now` and listed
 * newest first. Entries are written with an age, and the last step turns them into stored notices
 * with an id and a time. Some texts depend on `freshLines`: Zurich and Dubai are lines of the
 * highest rank, and Mumbai and Toronto are the two that fail their delay tests, so a change there
 * has to be followed here.
 */
import { seedEmail } from '../accounts.ts'
import { day, hour } from '../clock.ts'
import type { Notice } from './notice.ts'

/**
 * Begins with a slash because it is appended to the website's address as it stands, which
 * therefore must not end with one.
 */
export const picturePath = '/pictures/cities.webp'

/** The notices of a new service. Only the account "popups" has notices that pop up. */
export function firstNotices(now: number, website: string): Notice[] {
  const picture = `${website}${picturePath}`
  // Leaving `id` and `publishedAt` out of the type keeps entries from setting them, which matters
  // because the spread at the end would let them win over the computed ones.
  const notices: (Omit<Notice, 'id' | 'publishedAt' | 'source'> & {
    ago: number
    source?: string
  })[] = [
    {
      audience: 'everybody',
      ago: 5 * hour,
      title: 'Two more cities on the map',
      summary: 'Our network has grown again.',
      text: 'Zurich and Dubai have opened.\n\nBoth are part of the largest plan, and both are good for calls and films.',
      picture,
      action: { type: 'client', route: 'lines', label: 'See all lines' },
    },
    {
      audience: 'guests',
      ago: day,
      title: 'A gigabyte a day, for nothing',
      summary: 'Every new account begins with the free plan.',
      action: { type: 'client', route: 'account', label: 'Go to my account' },
    },
    {
      audience: 'accounts',
      ago: day,
      source: 'system',
      title: 'Do you know all your devices?',
      summary: 'Sign out those that you no longer use.',
      action: { type: 'client', route: 'devices', label: 'Review devices' },
    },
    {
      audience: 'accounts',
      ago: 2 * day,
      source: 'system',
      title: 'Your traffic report is ready',
      summary: 'The website shows what you used on each day.',
      action: { type: 'web', route: 'traffic', label: 'Open the report' },
    },
    {
      audience: 'everybody',
      ago: 3 * day,
      title: 'A year costs less than twelve months',
      summary: 'Longer periods have lower prices.',
      action: { type: 'store', label: 'Visit the store' },
    },
    {
      audience: 'everybody',
      ago: 6 * day,
      title: 'All plans side by side',
      summary: 'Compare them on the website.',
      action: { type: 'web', route: 'plan' },
    },
    {
      audience: 'everybody',
      ago: 9 * day,
      source: 'system',
      title: 'Planned work',
      summary: 'Two lines rest for a while.',
      text: 'We are renewing the machines in Mumbai and Toronto. Please choose another line for now.',
      action: { type: 'url', url: `${website}/zhs/news/`, label: 'Read the news' },
    },
    {
      audience: seedEmail('popups'),
      ago: 10 * day,
      priority: 2,
      title: 'Shown once',
      summary: 'This one pops up at one launch on each device.',
      text: 'This one pops up at one launch on each device. The next launch brings another.',
      picture,
      popup: { mode: 'normal', frequency: 'once_device', triggers: ['launch'] },
    },
    {
      audience: seedEmail('popups'),
      ago: 11 * day,
      priority: 1,
      title: 'Shown daily',
      summary: 'This one pops up at one launch a day.',
      action: { type: 'store', label: 'Visit the store' },
      popup: { mode: 'normal', frequency: 'daily', triggers: ['launch'] },
    },
    {
      audience: seedEmail('popups'),
      ago: 12 * day,
      priority: 3,
      source: 'system',
      title: 'Our terms have changed',
      summary: 'Please take note.',
      text: 'This one pops up after signing in, and stays until you acknowledge it.',
      action: { type: 'client', route: 'support', label: 'Ask us' },
      popup: { mode: 'required', frequency: 'once_device', triggers: ['login'] },
    },
    {
      audience: seedEmail('popups'),
      ago: 13 * day,
      title: 'Shown every time',
      summary: 'This one pops up whenever you connect.',
      popup: { mode: 'normal', frequency: 'every_trigger', triggers: ['connect'] },
    },
  ]
  // Ids follow the position, so an entry inserted further up renumbers all below it. "Planned
  // work" is the seventh: it becomes "first-7" with the source "system" and is published at `now -
  // 9 * day`. Entries without a source get "notice". `ago` is taken out here so that it does not
  // end up in the stored notice, and it has to be in the same unit as `now`.
  return notices.map(({ ago, source = 'notice', ...notice }, index) => ({
    id: `first-${index + 1}`,
    source,
    publishedAt: now - ago,
    ...notice,
  }))
}
