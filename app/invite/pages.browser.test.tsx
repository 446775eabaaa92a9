/*
 * Runs the invite pages in a real browser against a source made of mocks, so that scrolling,
 * focus, sharing and layout behave as they do for a person. `showInvitePage` builds the container
 * and the data for each test and returns the mocks, from which `asked` lists the requested pages
 * of friends in order. Many checks compare that list, because a needless or missing request can't
 * be seen on the screen. The tests wait for visible elements before they act, as loading and page
 * transitions take time.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { signedInState } from '../account/testing/signed-in-state.ts'
import { readQrCodes } from '../elements/qr/read-codes.ts'
import { showScreen } from '../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../state/container/container.ts'
import { hold } from '../state/container/provide.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { InviteBanner } from './banner.tsx'
import { InvitePage } from './page/page.tsx'
import { PlatformInviteOverview, PlatformInviteRecordPage } from './records.ts'
import { platformInviteRewardSourceProvider } from './source.ts'

/**
 * Stands in for the account's provider, so a test can change the session directly with `set`,
 * without a sign-in.
 */
const account = hold(signedInState())
const link = 'https://go.test/?code=A'

/** Shows a page for an account with 45 friends, of whom only the last has bought a plan. */
async function showInvitePage(changes: object = {}, screen = <InvitePage />) {
  await page.viewport(390, 700)
  // Only index 44 is rewarded, which puts the one match for that filter on the last page.
  const friends = Array.from({ length: 45 }, (_, index) => ({
    email: `friend${index}`,
    status: index < 44 ? 'registered' : 'rewarded',
  }))
  // The slashes and dots in the code test the name of the saved file. `changes` comes last, so a
  // test can replace any of these fields.
  const overview = PlatformInviteOverview.fromJson({
    enabled: true,
    code: '../A',
    link,
    invitee_bonus_days: 60,
    stats: { invited: 45, paid: 1 },
    ...changes,
  })
  // Pages are counted from 1 and hold 20 friends: page 1 takes the indexes 0 to 19, page 2 takes
  // 20 to 39, and page 3 the remaining five, 40 to 44.
  const records = vi.fn(async (number: number) =>
    PlatformInviteRecordPage.fromJson({
      data: friends.slice(number * 20 - 20, number * 20),
      total: 45,
    }),
  )
  const source = { overview: vi.fn(async () => overview), records }
  const state = new StateContainer([
    override(platformAccountProvider, account),
    override(platformInviteRewardSourceProvider, source),
  ])
  showScreen(state, screen)
  return { state, source, records, asked: () => records.mock.calls.map(([number]) => number) }
}

/**
 * A page below can have a button of the same name, such as the one for going back, so the last
 * match is taken to reach the page on top.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true }).last()

test('scrolling brings the next pages, and another visit begins with the first', async () => {
  const { asked } = await showInvitePage()
  await button('Invitations').click()
  await expect.element(page.getByText('friend0')).toBeVisible()
  expect(asked()).toEqual([1])
  // Each poll scrolls to the reminder, which stands below the list. As a page of friends pushes it
  // down, the next poll scrolls again, until the last friend exists.
  const scrolled = () => {
    button('Remind').element().scrollIntoView()
    return page.getByText('friend44').query()
  }
  await expect.poll(scrolled).not.toBeNull()

  await button('Back').click()
  // The list is disposed with its page, so the next visit must wait until the page has really
  // gone.
  await expect.element(page.getByText('Total time earned')).not.toBeInTheDocument()
  await button('Invitations').click()
  // The last 1 shows that the second visit starts over and doesn't reuse the three pages of the
  // first.
  await expect.poll(asked).toEqual([1, 2, 3, 1])
})

test('a filter fetches pages until one has a match, and after a failure only the person asks again', async () => {
  const { records, asked } = await showInvitePage()
  await button('Invitations').click()
  await expect.element(page.getByText('friend0')).toBeVisible()
  // Makes the next request fail, which is the one for page 2 that the filter below causes.
  records.mockRejectedValueOnce(new Error('Lost'))
  await page.getByRole('radiogroup').getByText('Credited').click()
  await expect.element(button('Retry')).toBeVisible()
  await page.getByRole('radiogroup').getByText('All').click()
  // Back with all friends, the end of the list is in view and more pages exist, which would
  // normally load the next one. The error has to prevent that.
  button('Retry').element().scrollIntoView()
  await expect.element(page.getByText('friend19')).toBeInViewport()
  await page.getByRole('radiogroup').getByText('Credited').click()
  // Neither the scrolling nor the return to the filter has sent another request.
  expect(asked()).toEqual([1, 2])

  await button('Retry').click()
  await expect.element(page.getByText('friend44')).toBeVisible()
  // The retry repeats page 2. It has no match either, so page 3 follows without another press.
  expect(asked()).toEqual([1, 2, 2, 3])
  // The retry button had the focus and is gone, yet the focus is still on some element.
  expect(document.activeElement).not.toBe(document.body)
})

test('the next account sees nothing of the former’s list, and its own failure can be tried again', async () => {
  const { state, source } = await showInvitePage()
  await button('Invitations').click()
  await expect.element(page.getByText('friend0')).toBeVisible()
  // Meant for the overview that the notifier requests once the session below has changed.
  source.overview.mockRejectedValueOnce(new Error('Lost'))
  state.notifier(account).set({ ...signedInState(), session: 'Bearer next' })
  await expect.element(page.getByText('friend0')).not.toBeInTheDocument()
  await expect.element(page.getByText('Total time earned')).not.toBeInTheDocument()

  // The list's page is still open but empty, so the person has to go back to find the notice with
  // the button for another try.
  await button('Back').click()
  await button('Retry').click()
  await expect.element(page.getByText('My invitation code')).toBeVisible()
})

test('without a link, nothing leads to a poster', async () => {
  await showInvitePage({ link: '' })
  await expect.element(button('Make poster')).toBeDisabled()
  await button('Rules').click()
  // Confirming normally opens the poster. Without a link it must only close the sheet.
  await button('Got it, invite friends').click()
  await expect.element(page.getByText('Invitation reward rules')).not.toBeInTheDocument()
  await button('Invitations').click()
  await expect.element(button('Remind')).toBeDisabled()
  await expect.element(page.getByText('Share poster')).not.toBeInTheDocument()
})

test('the poster is shared once, with its text, as a picture whose code can be scanned', async () => {
  // The promise never settles, so the first share stays open while the button is pressed again.
  const share = vi.fn((_shared: Required<ShareData>) => new Promise(() => {}))
  Object.assign(navigator, { share, canShare: () => true })
  // The stub is a property of the object itself, so deleting it uncovers the browser's own
  // function again.
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'share'))
  await showInvitePage()
  await button('Make poster').click()
  await expect.element(page.getByRole('img', { name: /Here’s 2 months free/ })).toBeVisible()
  await button('More').click()
  // `force` skips the wait for a button that can be pressed, so the second press is made even
  // while the first share is pending.
  await button('More').click({ force: true })
  await expect.element(button('More')).toHaveFocus()

  expect(share).toHaveBeenCalledOnce()
  const { text, files } = share.mock.calls[0]![0]
  const { width, height } = await createImageBitmap(files[0]!)
  expect(text).toContain(`gets 2 months extra: ${link}`)
  // The slash of "../A" is gone from the file name, while the code in the picture still holds the
  // exact link. 60 bonus days appear as 2 months in the text.
  expect([files[0]!.name, width, height, await readQrCodes(files[0]!)]).toEqual([
    'torvane-invite-..A.png',
    900,
    1500,
    [link],
  ])
})

test('beside a long button, the offer of the banner is still whole', async () => {
  // The language is shared by the tests that follow, so English is loaded again at the end.
  await loadAppLocalizations('ru')
  onTestFinished(() => loadAppLocalizations('en'))
  await showInvitePage({ rules: [{ period: 'two_yearly', days: 180 }] }, <InviteBanner />)
  const offer = await page.getByText('Друг покупает тариф на 2 года — вам 6 месяцев').findElement()
  // The two heights are equal only if no line of the offer is cut off. 180 days are shown as 6
  // months in it.
  expect(offer.scrollHeight).toBe(offer.clientHeight)
})
