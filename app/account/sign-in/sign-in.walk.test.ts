/*
 * Walks through signing in as a person would, in a real browser page against a simulated service.
 * Each test opens the app with `walk`, finds controls by their visible names, and takes the mailed
 * codes and the account's devices straight from the service. The steps of a test build on each
 * other, so their order matters. Besides the results, the tests watch where the focus goes, what
 * survives a mistake and which pages close.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { seedEmail } from '../../../service/accounts.ts'
import { mailProgramme } from '../../../service/sign-in/mail.ts'
import { walk } from '../../../tools/testing/walk.ts'

const email = 'ann@home.test'
const password = 'a long secret'

/**
 * Names the focused element by its label, or by its text if it has no label, as with a plain
 * button. It runs inside the page, so it can't use variables of the test.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent)

test('a newcomer registers with the mailed code, and loses nothing by a wrong entry', async () => {
  const { page, app, service } = await walk()
  // Collects the console from the start, for the search for secrets at the end.
  const log: string[] = []
  page.on('console', (line) => log.push(line.text()))
  await app.press('Sign in')
  await app.press('Create account')
  // The address is still empty, so this must complain and move the focus to the field where the
  // next line types.
  await app.press('Send code')
  await app.sees('Enter a valid email address.')
  await expect.poll(() => focused(page)).toBe('Email')
  await page.keyboard.type(email)
  await app.press('Send code')
  await app.sees('Verification code sent.')
  const code = service.use(mailProgramme).codeFor(email)
  await expect.poll(() => focused(page)).toBe('Email code')
  // Each line break moves on to the next field, and the last one submits. The stray x and 9 around
  // the code must do no harm, as the same entry serves for the registration below.
  await page.keyboard.type(`x${code}9\n${password}\n${password}\nnobody\n`)
  await app.sees('Read and accept the terms')
  await expect.poll(() => focused(page)).toMatch(/^I have read/)
  // The focus is already on the checkbox, so the space bar ticks it, which also removes the
  // message.
  await page.keyboard.press('Space')
  await app.seesNo('Read and accept the terms')
  // Now the entries pass the form's own checks, and the service refuses the invitation 'nobody'.
  // The other entries stay, so correcting this one field is enough.
  await app.press('Create account')
  await app.sees('There is no such invitation code.')
  await expect.poll(() => focused(page)).toBe('Create account')

  await app.fill('Invitation code (optional)', 'friend')
  await page.keyboard.press('Enter')
  await app.sees('Creating your account…')
  // Going back while the account is being created must not undo the registration: the person still
  // ends up signed in.
  await app.back()
  await app.seesNo('Welcome back')
  await app.goTo('Me')
  await app.sees(email)
  const { token } = service.accounts.get(email).devices[0]!
  // The password, the mailed code and the token, apart from its first seven characters, must not
  // appear in the console.
  for (const secret of [password, code, token.slice(7)]) expect(log.join()).not.toContain(secret)
})

test('a person resets their password, and makes room among too many devices', async () => {
  const { page, app, service } = await walk()
  const full = service.accounts.get(seedEmail('full'))
  // Keeps the full list of devices, to put it back after the reset.
  const { devices } = full
  await app.goTo('Me')
  await app.press('Devices')
  await app.press('Forgot password')
  await app.sees("we'll send a verification code")
  await app.fill('Email', full.email)
  await app.press('Send code')
  await app.sees('Verification code sent.')
  await app.fill('Email code', service.use(mailProgramme).codeFor(full.email))
  await app.fill('New password', password)
  await app.fill('Confirm new password', password)
  // The confirmation is the last field of a reset, so Enter submits from here.
  await page.keyboard.press('Enter')
  // A reset doesn't sign the person in, so the page stays open with this message until they go
  // back.
  await app.sees('Password updated.')
  await app.press('Back to sign in')
  await app.seesNo('Password updated.')

  // Fills the account up again, so that the next sign-in meets the device limit.
  full.devices = devices
  await app.enterLogin('full', password)
  // Leaves the choice of devices for the sign-in form, which must still hold the address.
  await app.press('Enter the password again')
  await expect(page.getByRole('combobox').inputValue()).resolves.toBe(full.email)
  await app.enterLogin('full', password)
  await page.getByRole('checkbox', { name: /Office laptop/ }).check()
  await app.press('Sign out the chosen devices and continue')
  // The person had asked for the devices before signing in, and that page now opens.
  await app.sees('Signed-in devices')
  expect(full.devices.map(({ model }) => model)).not.toContain('Office laptop')

  await app.press('Remove: Acme One')
  await app.press('Remove')
  await app.sees('Acme One was removed and its slot was released.')
  await app.sees('Only this device is signed in')
  // The button that was pressed is gone along with its device, so the focus has to land on
  // something that is still there.
  await expect.poll(() => focused(page)).toBe('Scan to sign in')
  expect(full.devices).toHaveLength(1)

  await app.back()
  await app.press('Sign out')
  const me = page.locator('.simple-page').first()
  // After signing out, the page must be scrolled back to its top.
  await expect.poll(() => me.evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  await app.press('Devices')
  // The devices ask for a sign-in again, with the last address already filled in.
  await expect.poll(() => page.getByRole('combobox').inputValue()).toBe(full.email)
})

// Opens a sign-in page in each of two tabs. Signing in through the second must close the first as
// well, and the Me tab then goes on to the devices that were asked for there.
test('a sign-in page in another tab of a wide window closes too, and lets its errand go on', async () => {
  const { app } = await walk({ viewport: { width: 1100, height: 760 } })
  await app.goTo('Me')
  await app.press('Devices')
  await app.sees('Welcome back')
  await app.goTo('Connect')
  await app.press('Sign in')
  await app.enterLogin()
  await app.seesNo('Welcome back')
  await app.goTo('Me')
  await app.sees('Signed-in devices')
})

test('on a small screen, what has come of a removal comes into sight', async () => {
  const { page, app, service } = await walk({
    as: 'unlimited',
    viewport: { width: 320, height: 568 },
  })
  const remove = async (name: string, answer: string) => {
    await app.press(`Remove: ${name}`)
    await app.press('Remove')
    // Gives -1 while the message has no box on the page, so that the poll goes on waiting.
    const top = async () => (await page.getByText(answer).boundingBox())?.y ?? -1
    // The window is 568 high, so a top edge above 548 leaves at least 20 pixels of the message in
    // sight.
    await expect.poll(top).toSatisfy((y: number) => y > 0 && y < 548)
  }
  await app.goTo('Me')
  await app.press('Devices')
  // Lets just the next removal fail; the one after it goes through.
  void service.next('POST user/devices/revoke').fail()
  await remove('Acme Tab', 'The service has failed.')
  await remove('Office laptop', 'Office laptop was removed')
})

test('while the service wants a captcha, people register and reset on its website', async () => {
  const { app, service, followLink } = await walk({
    // The switches are set before the app starts, so the form meets the captcha from its first
    // options.
    prepare: ({ act }) => act('setSwitches', { is_captcha: 'on', is_email_verify: 'on' }),
  })
  await app.press('Sign in')
  // The two errands use different passwords, so the sign-in at the end works only if the reset has
  // replaced the first one.
  for (const [errand, button, secret] of [
    ['Create account', 'Create account', 'the first one'],
    ['Forgot password', 'Reset password', password],
  ] as const) {
    await app.press(errand)
    await app.press('Continue in browser')
    const website = await followLink()
    await website.getByLabel('Email', { exact: true }).fill(email)
    await website.getByLabel(/password/i).fill(secret)
    await website.getByRole('button', { name: 'Send code' }).click()
    await website.getByText('The code is sent').waitFor()
    await website.getByLabel('Email code').fill(service.use(mailProgramme).codeFor(email))
    // Pressed before the box is ticked, to see that the website refuses and keeps the entries for
    // the second attempt.
    await website.getByRole('button', { name: button }).click()
    await website.getByRole('alert').getByText('that you are a person').waitFor()
    await website.getByRole('checkbox').check()
    await website.getByRole('button', { name: button }).click()
    await website.getByText('Return to the app').waitFor()
    // The app isn't told what was done on the website, so the person returns to the sign-in by
    // hand.
    await app.press('Back to sign in')
    await app.seesNo('Continue in browser')
  }
  await app.enterLogin(email, password)
  await app.seesNo('Welcome back')
})

test('through the provider a person declines, and then links the account that they have', async () => {
  const { page, app, service, followLink } = await walk()
  await app.press('Sign in')
  await app.press('Continue with Google')
  await (await followLink()).getByRole('button', { name: 'Decline' }).click()
  await app.sees('Google sign-in cancelled.')
  // After declining, the focus is on the same button, ready for another attempt.
  expect(await focused(page)).toBe('Continue with Google')

  await app.press('Continue with Google')
  const provider = await followLink()
  await provider.getByRole('button', { name: /needs e-mail verification/ }).click()
  await provider.getByText('Google authorization complete').waitFor()
  // The authorization code must not remain in the address of the last page.
  expect(provider.url()).not.toContain('code')
  // The address already belongs to an account, so a mailed code has to prove that it is the
  // person's before the two are linked.
  await app.sees(`Verify ${seedEmail('demo')} to link`)
  await app.press('Send code')
  await app.sees('Verification code sent.')
  await app.fill('Email code', service.use(mailProgramme).codeFor(seedEmail('demo')))
  await app.press('Sign in')
  await app.seesNo('Welcome back')
  await app.goTo('Me')
  await app.sees(seedEmail('demo'))
})
