/*
 * Runs the service for system notifications against a fake `Notification` class that adds each
 * instance to `posted`, where the tests inspect and click them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LocalNotificationService } from './local-notifications.ts'

const posted: BrowserNotification[] = []

class BrowserNotification extends EventTarget {
  static permission: NotificationPermission = 'granted'
  static requestPermission = async () => BrowserNotification.permission

  readonly title: string
  readonly options: NotificationOptions

  constructor(title: string, options: NotificationOptions) {
    super()
    this.title = title
    this.options = options
    posted.push(this)
  }
}

beforeEach(() => {
  vi.stubGlobal('Notification', BrowserNotification)
  // The click handler calls `window.focus()` before it tells the listeners, so without a window it
  // would throw and no tap would arrive.
  vi.stubGlobal('window', { focus: vi.fn() })
})
afterEach(() => vi.unstubAllGlobals())

const notice = {
  id: 'n1',
  title: 'Plan',
  summary: 'It ends soon.',
  contentText: 'It ends on Friday.',
}

test('posts what a notice says in short, and tells when it is tapped', () => {
  const service = new LocalNotificationService()
  const tapped = vi.fn()
  const stop = service.taps(tapped, () => {})
  service.show(notice)
  service.show({ ...notice, id: 'n2', summary: '' })
  expect(posted.map(({ title, options }) => [title, options])).toEqual([
    ['Plan', { body: 'It ends soon.', tag: 'n1' }],
    ['Plan', { body: 'It ends on Friday.', tag: 'n2' }],
  ])
  // The second notification is clicked while the listener is attached and the first one only after
  // `stop`, so just "n2" may arrive.
  posted[1]?.dispatchEvent(new Event('click'))
  stop()
  posted[0]?.dispatchEvent(new Event('click'))
  expect(tapped.mock.calls).toEqual([['n2']])
})

test('posts nothing without the permission', async () => {
  // The list outlives a test, so what the first one posted has to go.
  posted.length = 0
  BrowserNotification.permission = 'denied'
  const service = new LocalNotificationService()
  expect(await service.requestPermission()).toBe(false)
  service.show(notice)
  // Where `Notification` doesn't exist at all, asking must give false and showing must do nothing,
  // rather than throw.
  vi.stubGlobal('Notification', undefined)
  expect(await service.requestPermission()).toBe(false)
  service.show(notice)
  expect(posted).toEqual([])
})
