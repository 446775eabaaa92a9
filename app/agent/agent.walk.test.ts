/*
 * Walks through the agent programme in a browser, with the back office as a second page on the
 * same service. `staff` takes the office's decisions, and the app must then show their outcome.
 * Where a case can't be reached by hand, the test steps in: it fails or loses answers of the
 * service, ends a session, or replaces functions of the browser.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { seedEmail } from '../../service/accounts.ts'
import { agentProgramme } from '../../service/agent/programme.ts'
import { sampleAddress } from '../../service/agent/terms.ts'
import { scan } from '../../tools/testing/scan.ts'
import { walk } from '../../tools/testing/walk.ts'
import { agentCny } from './formats.ts'

/** Sends a form of the back office's section for agents, in the row of an account. */
async function staff(office: Page, name: string, button: string, reason?: string) {
  // Without a reload, the office would still show the table from before the app's latest request.
  await office.reload()
  const pressed = office.getByRole('button', { name: button, exact: true })
  // Only a row that still offers the button matches. If an account has several of them, the last
  // one is used.
  const row = office
    .getByRole('region', { name: 'Agents' })
    .getByRole('row')
    .filter({ hasText: seedEmail(name), has: pressed })
    .last()
  if (reason) await row.getByLabel('Reason').fill(reason)
  await row.locator(pressed).click()
  await office.getByRole('status').waitFor()
}

test('a third paying friend, an application that is declined and made again, and an address to copy', async () => {
  const { page, app, service, openOffice } = await walk({
    as: 'demo',
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  const office = await openOffice()
  // Leaving the page and opening it again lets the app show what has been done in the office.
  const reopen = async () => {
    await page.bringToFront()
    await app.back()
    await app.press('Agent center')
  }
  await page.bringToFront()
  await app.goTo('Me')
  await app.sees('2 / 3')
  await app.press('Agent center')
  await app.sees('Invite 1 more friend who pays')
  await app.press('Share')
  await app.sees('Link copied; paste it to share')

  // Takes the count from 2 to the 3 that are needed to apply: another friend pays, and the office
  // lets the confirmation days pass.
  await service.act('friendBuys', { friend: seedEmail('amira'), period: 'monthly' })
  await office.getByRole('button', { name: 'The confirmation days pass' }).click()
  await office.getByRole('status').waitFor()
  await reopen()
  await app.press('Apply to be an agent')
  // Taken, because it is the subdomain of the account `agent`.
  await app.fill('Subdomain', 'traveller')
  await app.sees('This subdomain is taken')
  await app.press('Submit application')
  await app.sees('Choose an available subdomain first')
  await app.sees('Enter a contact')
  // `filterSlug` removes the underscore and lowers the case, which leaves `myshop`.
  await app.fill('Subdomain', 'My_Shop')
  await app.sees('myshop.torvane.example is available')
  // Enter must move the focus to the empty contact field, since the next text is typed without
  // choosing a field.
  await page.keyboard.press('Enter')
  await page.keyboard.type('@demo')
  await app.press('Submit application')
  await app.sees('Application in review')
  await app.seesNo('Submit application')
  await app.hasFocus()

  await staff(office, 'demo', 'Decline', 'Tell us where')
  await reopen()
  await app.sees('Reason: Tell us where')
  await app.press('Apply again')
  // Nothing has been typed yet: the form starts with the declined subdomain and checks it when it
  // is built. The contact starts empty, so it has to be filled in again.
  await app.sees('myshop.torvane.example is available')
  await app.fill('Contact (visible to staff only)', '@demo')
  await app.press('Submit application')
  await app.sees('Application submitted')
  await app.seesNo('Submit application')

  await staff(office, 'demo', 'Approve')
  await reopen()
  await app.sees('Withdrawals start at ¥50.00')
  await page.getByRole('button', { name: 'Copy', exact: true }).first().click()
  await app.sees('Copied successfully')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    'https://myshop.torvane.example',
  )
  // Makes copying fail although the permission was granted at the start.
  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('Not allowed'))
  })
  await app.press('Copy')
  await app.sees('Couldn’t copy to the clipboard')

  await app.back()
  await app.press(/^Notification center/)
  await app.sees('Your agent application is approved')
})

test('an agent withdraws, is paid, reads the lists to their end, and saves the QR code', async () => {
  const { page, app, service, openOffice } = await walk({ as: 'agent', colorScheme: 'dark' })
  await app.goTo('Me')
  await app.sees('L2 · 15%')
  await app.seesNo(/invite/i)
  await app.press('Agent center')
  await app.press('Withdraw')
  // Typed key by key, so that the field handles each character: the comma becomes the decimal
  // point and the third decimal is refused, which gives 100.50.
  await page.getByLabel('Amount (CNY)').pressSequentially('100,509')
  // Adds a space in front and after every four characters, which the field has to accept.
  await app.fill('TRC20 address', ` ${sampleAddress.replace(/.{4}/g, '$& ')}`)
  await app.sees('12.45 USDT')
  await app.press('Submit withdrawal')
  // The sum includes ¥110.00 that was already being withdrawn: 110.00 + 100.50 = 210.50.
  await app.sees('Withdrawing ¥210.50')
  await staff(await openOffice(), 'agent', 'Pay')
  await page.bringToFront()
  await app.press('Withdrawals')
  await page
    .getByRole('listitem')
    .filter({ hasText: /¥100\.50.*Transaction.*12\.45 USDTPaid/ })
    .waitFor()
  await app.back()

  await app.press('Invitees')
  const rows = page.getByRole('region', { name: 'Invitees' }).getByRole('listitem')
  await expect.poll(() => rows.count()).toBe(20)
  // Queued before scrolling, because reaching the last row is what loads the next page.
  void service.next('GET user/agent/invitees').fail()
  await rows.last().scrollIntoViewIfNeeded()
  await app.press('Retry')
  await expect.poll(() => rows.count()).toBe(40)
  await rows.last().scrollIntoViewIfNeeded()
  await app.sees('That’s everything')
  await page.getByRole('radiogroup').getByText('Unpaid').click()
  await expect.poll(() => rows.count()).toBe(10)
  await app.back()

  // Simulates a browser without a save dialog.
  await page.evaluate(() => Object.assign(window, { showSaveFilePicker: undefined }))
  await page.setViewportSize({ width: 320, height: 640 })
  await app.press('QR code')
  // Gives the lower edge of the Share button. Below 630, it is within the window's height of 640.
  const end = async () => {
    const { y, height } = (await app.button('Share').boundingBox())!
    return y + height
  }
  await expect.poll(end, { message: 'The buttons are in sight' }).toBeLessThan(630)
  // The wait for the download starts before the press, or else the event could be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), app.press('Save image')])
  await app.sees('Image saved')
  expect(file.suggestedFilename()).toBe('traveller.torvane.example.png')
  expect(await scan(page, readFileSync(await file.path()))).toBe(
    'https://traveller.torvane.example',
  )

  await app.back()
  await app.press('Change subdomain')
  // Ends the session at the service while the form is open. The app must then remove the agent's
  // data from view.
  service.accounts.get(seedEmail('agent')).devices = []
  await app.sees('Sign in first')
  await app.seesNo('traveller')
})

test('a withdrawal of everything whose answer is lost is found in the history', async () => {
  const { app, service } = await walk({ as: 'agent' })
  // Counted in hundredths, so the field gets it divided by 100, while `agentCny` takes it as it
  // is.
  const { available } = service.use(agentProgramme).ledger.balanceOf(seedEmail('agent'))
  await app.goTo('Me')
  await app.press('Agent center')
  await app.press('Withdraw')
  await app.fill('Amount (CNY)', (available / 100).toFixed(2))
  await app.fill('TRC20 address', sampleAddress)
  // A lost answer is no refusal, so the withdrawal counts as sent and no other is allowed until an
  // overview loads. Failing the reload that follows keeps the app in this state long enough to
  // check the button.
  void service.next('POST user/agent/withdraw').lose()
  void service.next('GET user/agent/overview').fail()
  await app.press('Submit withdrawal')
  await app.sees('The service has failed.')
  expect(await app.button('Submit withdrawal').isDisabled()).toBe(true)
  // This load succeeds, so the balance now includes the withdrawal.
  await app.press('Retry')
  await app.sees(/^¥0\.00$/)
  await app.sees('wasn’t confirmed, but may have gone through')
  await app.press('History')
  await app.sees(new RegExp(`^${agentCny(BigInt(available))}$`))
  await app.back()
  await app.seesNo('That’s everything')
  await app.back()
  await app.seesNo('TRC20 address')
  // The focus can't return to the button that was pressed, because it is disabled now.
  await app.hasFocus()
})
