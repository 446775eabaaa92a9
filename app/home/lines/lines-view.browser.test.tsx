/*
 * Exercises the Lines page in a real browser: reordering after delay tests, search and regions,
 * keyboard selection, locked lines and scroll positions. Each test renders the page on a fresh
 * state container with two groups and a catalog, then changes providers or acts as the person
 * would. The results are read from the DOM, from spied actions or from the container.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { platformLinesProvider } from '../../account/plan/lines.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { signedInState } from '../../account/testing/signed-in-state.ts'
import { Group } from '../../core/groups/group.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { realTestUrlProvider } from '../../lines/delays/delay-target.ts'
import { delayTestingGroupsProvider } from '../../lines/delays/delay-testing-groups.ts'
import { delayDataSourceProvider } from '../../lines/delays/delays.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { normalProfile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { storePlanRequestProvider } from '../../store/open-store.tsx'
import { SimpleLinesView } from './lines-view.tsx'
import { listedLine } from './testing/listed-line.ts'

const proxy = (name: string, type = 'Vless') => ({ name, type, now: null, providerName: null })
/**
 * A member of the group below that is a group itself. Its `now` supplies the text "Now: Tokyo" in
 * the automatic row.
 */
const auto: Group = {
  ...Group.defaults,
  type: 'URLTest',
  name: 'Auto',
  all: [proxy('🇯🇵 Tokyo')],
  now: '🇯🇵 Tokyo',
}
const lines: Group = {
  ...Group.defaults,
  type: 'Selector',
  name: 'Lines',
  all: [
    proxy('Auto', 'URLTest'),
    ...['🇯🇵 Tokyo', '🇯🇵 Osaka', '🇩🇪 Berlin'].map((name) => proxy(name)),
  ],
  now: '🇯🇵 Tokyo',
}
/**
 * Listed in the catalog but not a member of the group, so it appears as a locked line. The plan id
 * is what the store request must contain later.
 */
const oslo = listedLine('oslo-1', {
  displayName: 'Oslo',
  countryCode: 'NO',
  countryName: 'Norway',
  unlock: { planId: 7n, planName: 'Premium', tag: null },
})

const profile = normalProfile({})

/**
 * Builds signed-in, connected state in which the platform's profile is also the current one. The
 * catalog is set through its notifier before the page is rendered, so the first render already has
 * the locked line.
 */
function show() {
  const state = new StateContainer([
    override(platformAccountProvider, signedInState()),
    override(platformProfileIdProvider, profile.id),
    override(currentProfileIdProvider, profile.id),
    override(currentProfileProvider, profile),
    override(profilesProvider, [profile]),
    override(coreStatusProvider, 'connected'),
    override(groupsProvider, [auto, lines]),
  ])
  state.notifier(platformLinesProvider).set({ status: 'active', lines: [oslo], rank: null })
  showScreen(state, <SimpleLinesView />)
  return { state }
}

/**
 * Reads list items in DOM order. The automatic row is outside the lists and therefore isn't
 * counted.
 */
const rows = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent)
/**
 * Matches a part of the accessible name, so "Tokyo" also finds the automatic row while that row
 * shows Tokyo as its current line.
 */
const row = (name: string) => page.getByRole('button', { name: new RegExp(name) })

test('a delay test reorders the lines only after it has ended and without user input', async () => {
  // Animation frames stay real, because the test waits for one below.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { state } = show()
  await expect.element(row('Berlin')).toBeVisible()
  const before = ['Tokyo', 'Osaka', 'Berlin', 'Oslo']
  // Reduces each row to its short name, so that changing delay texts don't affect the comparison.
  const order = () => rows().map((text) => before.find((name) => text.includes(name)))

  const testing = state.notifier(delayTestingGroupsProvider)
  // The test has to be running before the results arrive, or they would count as results outside a
  // test and could reorder the lines.
  testing.start('Lines')
  // Results are stored per URL, so they must carry the resolved URL under which the rows look them
  // up.
  const url = state.read(realTestUrlProvider(null))
  const values = { '🇯🇵 Tokyo': 300, '🇯🇵 Osaka': -1, '🇩🇪 Berlin': 40 }
  const delays = Object.entries(values).map(([name, value]) => ({ name, url, value }))
  state.notifier(delayDataSourceProvider).setDelays(delays)
  await expect.element(page.getByText('40 ms')).toBeVisible()
  await expect.element(page.getByText('Timeout')).toBeVisible()
  // Five seconds pass with all results present, but the test hasn't ended, so the order must hold.
  vi.advanceTimersByTime(5000)
  expect(order()).toEqual(before)

  testing.stop('Lines')
  // The timer for reordering starts some time after the stop. Advancing the clock before it exists
  // would prove nothing.
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0)
  // Six pointer movements, each followed by 500 ms, make three seconds in which the person is
  // never idle for longer than that.
  for (let time = 0; time < 3000; time += 500) {
    document.body.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }))
    vi.advanceTimersByTime(500)
  }
  expect(order()).toEqual(before)

  // Moving the focused row would let Enter select another line.
  row('Berlin').element().focus({ focusVisible: true })
  // Five seconds without input would be enough to reorder, so what holds the order here is the
  // visible focus on a row.
  await vi.advanceTimersByTimeAsync(5000)
  await new Promise(requestAnimationFrame)
  expect(order()).toEqual(before)
  // With the focus off the rows, the order may change. Germany leads with 40 ms, then Japan with
  // 300 ms, where the failed Osaka follows Tokyo. The locked Oslo is in its own list at the end.
  page.getByRole('searchbox').element().focus()
  vi.advanceTimersByTime(1000)
  await expect.poll(order).toEqual(['Berlin', 'Tokyo', 'Osaka', 'Oslo'])
})

test('a person finds lines by words and regions, and chooses with the keyboard', async () => {
  const { state } = show()
  const change = vi.spyOn(state.notifier(proxiesActionProvider), 'changeProxyDebounce')
  // Replaces the real change, so the test sees the request without the group's state following it.
  change.mockReturnValue()
  // The automatic row also contains "Tokyo" and comes first, so the last match is the line itself.
  await expect.element(row('Tokyo').last()).toHaveAttribute('aria-pressed', 'true')
  await expect.element(page.getByText('Now: Tokyo')).toBeVisible()

  // The count covers both lists: Berlin can be selected and Oslo is locked.
  await page.getByRole('button', { name: 'Europe 2' }).click()
  expect(rows()).toHaveLength(2)
  // Osaka is outside the chosen region. As the search leaves no line in Europe, the region is
  // ignored and the match is shown anyway.
  await page.getByRole('searchbox').fill('osa')
  await expect.element(row('Automatic')).not.toBeInTheDocument()
  expect(rows()).toEqual([expect.stringContaining('Osaka')])
  await userEvent.tab() // To the button that clears the search.
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  expect(change).toHaveBeenCalledExactlyOnceWith('Lines', '🇯🇵 Osaka')

  await page.getByRole('searchbox').fill('nowhere')
  await expect.element(page.getByText('No matching results')).toBeVisible()
  // The region was ignored during the searches but not forgotten, so it applies again once the
  // field is empty.
  await page.getByRole('searchbox').fill('')
  await expect
    .element(page.getByRole('button', { name: 'Europe 2' }))
    .toHaveAttribute('aria-pressed', 'true')
})

test('a locked line leads to its plan, if the person agrees', async () => {
  const { state } = show()
  const ask = vi.spyOn(state.read(dialogsProvider), 'showMessage')
  // The first answer declines and the second agrees, which covers both outcomes with the same row.
  ask.mockResolvedValueOnce(null).mockResolvedValueOnce(true)
  // A pointer could miss the row while the page around it still settles.
  const press = async () => ((await row('Oslo').findElement()) as HTMLElement).click()
  await press()
  expect(ask).toHaveBeenCalledWith('Upgrade to Premium to use Oslo', {
    title: 'Upgrade plan',
    confirmText: 'Upgrade plan',
  })
  // Declining must leave no request behind. Without this check, the later 7n could stem from the
  // first press.
  expect(state.read(storePlanRequestProvider)).toBe(null)
  await press()
  await expect.poll(() => state.read(storePlanRequestProvider)).toBe(7n)
})

test('each group keeps its own place in the list', async () => {
  const { state } = show()
  const many = Array.from({ length: 400 }, (_, index) => proxy(`🇯🇵 Line ${index}`))
  const turnTo = async (name: string) => {
    // Only the group's name differs between the turns. Together with the profile id it identifies
    // the list, so the new name alone must switch to another scroll position.
    state.notifier(groupsProvider).set([{ ...lines, name, all: many, now: '🇯🇵 Line 0' }])
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame)
  }
  await turnTo('First')
  await expect.element(row('Line 0')).toBeInViewport()
  const scroller = document.querySelector('.simple-lines-view')!
  // Finds the list item in the middle of the window. Its index tells the position in the list
  // independently of pixels.
  const seen = () => document.elementFromPoint(innerWidth / 2, innerHeight / 2)!.closest('li')
  scroller.scrollTop = 15_000
  // After the jump, the middle of the window may be empty until the list has rendered the items
  // there.
  await expect.poll(() => seen()?.dataset.index).toBeDefined()
  const { index } = seen()!.dataset

  // The second group starts at its selected line and must not inherit the offset of the first.
  await turnTo('Second')
  await expect.element(row('Line 0')).toBeInViewport()
  await turnTo('First')
  await expect.poll(() => seen()?.dataset.index).toBe(index)
})

test('a plain wheel reaches the regions beyond the edge', async () => {
  // Narrow enough to push the last region out of view, which the check before the wheel confirms.
  await page.viewport(240, 600)
  show()
  const last = page.getByRole('button', { name: 'Europe 2' })
  await expect.element(last).not.toBeInViewport({ ratio: 0.9 })
  // The wheel moves vertically while the regions lie side by side, so the filter has to turn the
  // movement into horizontal scrolling.
  await userEvent.wheel(page.getByRole('button', { name: 'All 4' }), { delta: { y: 300 } })
  await expect.element(last).toBeInViewport({ ratio: 0.9 })
})

test('the chosen region is in sight again after a search', async () => {
  await page.viewport(240, 600)
  show()
  const chosen = page.getByRole('button', { name: 'Europe 2' })
  await chosen.click()
  // The one match leaves a single region, so the whole filter is removed. It is mounted anew after
  // the search and has to bring the chosen region into view itself.
  await page.getByRole('searchbox').fill('osa')
  await expect.element(chosen).not.toBeInTheDocument()
  await page.getByRole('searchbox').fill('')
  await expect.element(chosen).toBeInViewport({ ratio: 0.9 })
})
