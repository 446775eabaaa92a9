// Screens for states of an account that take more than a press to reach.
import { describe, test } from 'vitest'
import { seedEmail, seedPassword } from '../../service/accounts.ts'
import { mailProgramme } from '../../service/sign-in/mail.ts'
import { App } from '../testing/app.ts'
import { environments, walkIn } from '../testing/environments.ts'
import { begins } from '../testing/places.ts'

// Each test calls `walkIn` for itself, so none builds on what another left behind.
describe.for(environments)('$name', (environment) => {
  test('a person is refused, makes room among their devices, and comes back through Google', async () => {
    const { app, service, texts, inspect, followLink } = await walkIn(environment)
    await app.press(texts.platformLogin)
    // Stops at the @ sign, where the app is expected to suggest mail hosts. The whole address
    // replaces it afterwards.
    await app.fill(texts.platformEmail, 'full@')
    await inspect('@outlook.com')
    await app.fill(texts.platformEmail, seedEmail('full'))
    // Pressed without a password on purpose, to see the tip for the empty field.
    await app.press(texts.platformLogin)
    await inspect(texts.emptyTip(texts.platformPassword))
    await app.fill(texts.platformPassword, seedPassword)
    await app.press(texts.platformLogin)
    // The password is right this time, but the account has no room for one more device. Giving up
    // the laptop lets the sign-in finish, and the plan shows.
    await inspect(texts.platformLimitFull)
    await app.tick(/Office laptop/)
    await app.press(texts.platformLimitSubmit)
    await inspect('Basic')

    await app.goTo(texts.simpleMe)
    await app.press(texts.platformLogout)
    // Pressed while signed out, so signing in comes first. The test ends on the list asked for
    // here, by looking for the laptop in it.
    await app.press(begins(texts.platformDevices))
    await app.press(texts.platformGoogleContinue)
    await inspect(texts.platformGoogleWaiting)
    // Google's part happens in a tab of its own, with its own `App`. The first tab stays open
    // meanwhile, and `app` sees the outcome there.
    await new App(await followLink()).press(/needs e-mail verification/)
    await inspect(texts.platformGoogleVerifyEmail(seedEmail('demo')))
    await app.press(texts.platformSendCode)
    await inspect(texts.platformCodeSent)
    // The code is read from the played mail, so it must have been sent before: the check for the
    // sent notice above has to stay ahead of this.
    await app.fill(texts.platformEmailCode, service.use(mailProgramme).codeFor(seedEmail('demo')))
    await app.press(texts.platformLogin)
    await inspect('Office laptop')
  })

  test('a newcomer is sent to the website, has no plan, and loses the service', async () => {
    const { page, app, service, texts, inspect } = await walkIn(environment, {
      // Switched before the app opens, so that registering leads to the website from the start.
      prepare: ({ act }) => act('setSwitches', { is_captcha: 'on' }),
    })
    await app.press(texts.platformLogin)
    await app.press(texts.platformRegister)
    await inspect(texts.platformWebVerification)
    await app.back()
    await app.fill(texts.platformEmail, seedEmail('noplan'))
    await app.fill(texts.platformPassword, seedPassword)
    await app.press(texts.platformLogin)
    await inspect(texts.platformVisitStore)
    await app.goTo(texts.simpleMe)
    await inspect(seedEmail('noplan'))

    // Queued before the reload, so that the fresh page meets them. There are ten because one
    // failure could be used up by a first request, while the offer to retry has to show on two
    // screens.
    for (let attempt = 0; attempt < 10; attempt++) void service.next('GET user/getSubscribe').fail()
    await page.reload()
    await app.goTo(texts.simpleConnection)
    await inspect(texts.retry)
    await app.goTo(texts.simpleMe)
    await inspect(texts.retry)
  })

  test('a person on the free plan meets a locked line, and gives their place to a computer', async () => {
    const { page, app, service, texts, inspect, visit } = await walkIn(environment, { as: 'free' })
    await app.press(begins(texts.simpleCurrentLine))
    await app.press(/^Zurich/)
    // The line and the plan it needs may come in either order.
    await inspect(/Ultimate.*Zurich|Zurich.*Ultimate/)
    await app.press(texts.platformUpgradePlan)
    await inspect(texts.storeBuyNow)
    await app.reload()

    const computer = await visit(`${service.origins.website}/zhs/computer/`)
    // Listening starts before the click, as a download that began earlier would be missed. The
    // file chooser below is awaited in the same way.
    const saving = computer.waitForEvent('download')
    await computer.getByRole('link', { name: 'save the picture' }).click()
    await app.goTo(texts.simpleMe)
    await app.press(texts.platformScanTitle)
    const picking = page.waitForEvent('filechooser')
    await app.press(texts.pickFromAlbum)
    // The path comes only once the download has finished, so the app gets the whole picture.
    await (await picking).setFiles(await (await saving).path())
    await inspect(texts.platformConfirmNeedsSelect)
    // This is the model that `storeSession` signs in with, so the person gives up the very device
    // they are using. That is why the app asks them to accept being signed out.
    await app.tick(/Test machine/)
    await inspect(texts.platformConfirmSelfLogoutHint)
    await app.tick(texts.platformConfirmSelfLogoutAccept)
    await app.press(texts.platformConfirmAction)
    await inspect(texts.platformConfirmDoneSelf)
    await app.press(texts.close)
    await inspect(texts.general)
  })

  test('a person applies to be an agent, is declined, applies again, and is paused', async () => {
    const agent = seedEmail('demo')
    const { app, service, texts, inspect } = await walkIn(environment, {
      as: 'demo',
      async prepare({ act }) {
        // The purchase comes before the days pass, so that they count towards its confirmation.
        await act('friendBuys', { friend: seedEmail('amira'), period: 'monthly' })
        await act('passConfirmationDays')
      },
    })
    const apply = async () => {
      await app.fill(texts.agentSlugLabel, 'myshop')
      // Waits for the answer about the name before going on: "myshop" becomes
      // "myshop.torvane.example".
      await app.sees(texts.agentSlugAvailable('myshop.torvane.example'))
      await app.fill(texts.agentContactLabel, '@demo')
      await app.press(texts.agentApplySubmit)
      await inspect(texts.agentPendingTitle)
    }
    // Leaves the page before the service changes the application, and opens it anew afterwards, so
    // that it shows the new state. The actions run one after another, in the order given.
    const returnAfter = async (...actions: string[]) => {
      await app.back()
      for (const action of actions) await service.act(action, { agent, reason: 'Tell us where' })
      await app.press(begins(texts.agentCenter))
    }
    await app.goTo(texts.simpleMe)
    await app.press(begins(texts.agentCenter))
    await inspect(texts.agentApplyTitle)
    await app.press(texts.agentApplyTitle)
    // Sent empty first, to see that a contact is required. `apply` then fills the same form in.
    await app.press(texts.agentApplySubmit)
    await inspect(texts.agentContactRequired)
    await apply()
    await returnAfter('declineAgent')
    await inspect(texts.agentRejectedTitle)
    await app.press(texts.agentReapply)
    await apply()
    // Approval has to come first, since the agent is paused from there.
    await returnAfter('approveAgent', 'pauseAgent')
    await inspect(texts.agentSuspendedTitle)
  })
})
