/*
 * Walks through the invitations in a running app with a real page, clipboard and download, and
 * with a second page, the office, where the friend's deeds are played. The first test is one long
 * story: the link and poster are checked first, then each deed in the office has to show up in the
 * app, and later steps rely on the rewards of earlier ones. The others start anew and cover a
 * guest, a closed banner, closed invitations and an agent.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { scan } from '../../tools/testing/scan.ts'
import { walk } from '../../tools/testing/walk.ts'

const banner = 'Invite friends, renew for free'

test('a person passes the invitation on, and sees a friend sign up, buy and be refunded', async () => {
  const { page, app, visit, openOffice } = await walk({ as: 'demo', colorScheme: 'dark' })
  const clipboard = () => page.evaluate<string>('navigator.clipboard.readText()')
  await app.goTo('Me')
  await app.press(banner)
  await app.press('Copy link')
  await app.sees('Copied successfully')
  const link = await clipboard()
  const website = await visit(link)
  expect(await website.getByLabel('Invitation code').inputValue()).toBe('FRIEND')
  await website.close()

  await app.press('Rules')
  // Confirming the rules leads on to the poster page, where the image is saved below.
  await app.press('Got it, invite friends')
  // Without the save dialog, which a test can't control, the browser downloads the file.
  await page.evaluate('window.showSaveFilePicker = undefined')
  // The wait is set up before the press, because a download that starts at once could otherwise be
  // missed.
  const [download] = await Promise.all([page.waitForEvent('download'), app.press('Save image')])
  const picture = await readFile(await download.path())
  // A PNG file stores its width at byte 16 and its height at byte 20, both as big-endian 32-bit
  // numbers, so no image decoder is needed for the size.
  expect([
    download.suggestedFilename(),
    picture.readUInt32BE(16),
    picture.readUInt32BE(20),
  ]).toEqual(['torvane-invite-FRIEND.png', 900, 1500])
  await app.sees('Image saved')
  // The QR code in the saved picture must lead to the same link that was copied before.
  expect(await scan(page, picture)).toBe(link)
  await app.press('More')
  await expect.poll(clipboard).toMatch(/^I use Torvane VPN\. Sign up with my code FRIEND/)
  await app.back()
  await app.seesNo('Share to')

  const office = (await openOffice()).getByRole('region', { name: 'Invitations' })
  // Plays a deed in the office and waits for its outcome there before it opens the list in the
  // app. The list loads again on each visit, so the new row appears without a reload. It expects
  // the invite page in front and leaves it in front, once the list's total has gone.
  const play = async (deed: string, outcome: string, row: RegExp) => {
    await office.getByRole('button', { name: deed, exact: true }).first().click()
    await office.getByRole('status').getByText(outcome).waitFor()
    await page.bringToFront()
    await app.press('Invitations')
    await page.getByRole('listitem').filter({ hasText: row }).waitFor()
    await app.back()
    await app.seesNo('Total time earned')
  }
  await play('A friend signs up', 'has signed up', /le\*\*\*.*Signed up.*Not bought yet/)
  await office.getByLabel('Period').selectOption('yearly')
  await play(
    'The friend buys',
    'has bought',
    /le\*\*\*.*\+3 months.*Bought a yearly plan.*Credited/,
  )
  await app.back()
  await app.press('Invite friends')
  // The yearly purchase has just added 3 of these 7 months.
  await app.sees('7 months')
  await app.back()
  // The changed number of granted days makes the notifier load the account again too, so the
  // plan's remaining time is up to date here.
  await app.sees('455 days left')
  await app.press('Invite friends')
  await play('Refund', 'is refunded', /le\*\*\*.*Revoked/)
})

test('a guest signs in first', async () => {
  const { app } = await walk()
  await app.goTo('Me')
  await app.press('Invite friends')
  await app.enterLogin('free')
  // The sign-in returns to the invite page, which was opened before there was a session and must
  // now fill itself.
  await app.press('Invitations')
  await app.sees('No invitations yet.')
})

test('the banner stays closed, and the row goes when invitations are closed', async () => {
  const { page, app, service, restart } = await walk({ as: 'demo' })
  await app.goTo('Me')
  await app.sees(banner)
  await app.button('Close').press('Enter')
  await app.seesNo(banner)
  // The pressed button vanishes with the banner. The focus has to move to another button and not
  // fall back to the body.
  expect(await page.evaluate('document.activeElement.tagName')).toBe('BUTTON')

  // The closed banner must stay away after a restart, while the row still leads to the page.
  await restart()
  await app.goTo('Me')
  await app.press('Invite friends')
  await app.sees('My invitation code')
  await app.back()
  await app.seesNo('My invitation code')
  await app.seesNo(banner)

  await service.act('setInvitations')
  // The row is still there because the app has not asked again yet. Opening the page refreshes the
  // overview, which then removes the row behind it.
  await app.press('Invite friends')
  await app.sees('Invitations aren’t available right now')
  await app.back()
  await app.seesNo('Free time')
})

test('an agent is not asked to invite', async () => {
  const { app } = await walk({ as: 'agent' })
  await app.goTo('Me')
  await app.sees('Agent center')
  await app.seesNo('Invite friends')
})
