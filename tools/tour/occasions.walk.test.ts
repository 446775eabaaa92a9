// Screens that show only after an input, an event outside of the app or a failure.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, test } from 'vitest'
import { bareMachine } from '../../host/apps/testing/install.ts'
import { seedEmail, seedPassword } from '../../service/accounts.ts'
import { minute } from '../../service/clock.ts'
import { updatesProgramme } from '../../service/updates.ts'
import { App } from '../testing/app.ts'
import { environments, walkIn } from '../testing/environments.ts'
import { begins } from '../testing/places.ts'

describe.for(environments)('$name', (environment) => {
  test('a person replaces an unpaid order, pays, and waits for their plan', async () => {
    const walked = await walkIn(environment, { as: 'expired' })
    const { page, app, service, texts, inspect, links, followLink } = walked
    await app.press(texts.platformRenewPlan)
    await app.press(texts.simpleStoreRenew)
    await app.press(texts.storeConfirmRenewal)
    await inspect(texts.storePaymentOpen)
    // Going back leaves the monthly order unpaid, so the yearly one chosen next runs into it.
    await app.back()
    await app.choose(begins(texts.storePeriodYear))
    await app.press(texts.simpleStoreRenew)
    await inspect(texts.storeUnfinishedOrder)
    await app.press(texts.storeReplaceUnpaidOrder)
    await inspect(texts.storeCancelRefund)
    await app.press(texts.confirm)
    // Forgets the payment page of the replaced order. `followLink` takes the oldest link, so with
    // both in the list it would open the first order's page and pay the wrong one.
    links.length = 0
    await app.press(texts.storeConfirmRenewal)

    await new App(await followLink()).press('Pay, activate late')
    // The payment tab was in front, and the app goes on in the first one.
    await page.bringToFront()
    await inspect(texts.storePaymentConfirmedTitle)
    await app.press(texts.done)
    await inspect(texts.storePaymentActivationCheck)
    // Moves the service's clock, because three real minutes would outlast the 40 seconds of
    // `waitTimeoutMs`. Until then the payment is confirmed but the plan isn't active.
    service.clock.advance(3 * minute)
    await inspect(texts.storePaymentSuccessHint)
    await app.press(texts.done)
    await inspect(texts.storePaymentReadyNotice('Basic'))
    await app.press(texts.done)
    await app.press(texts.storeOrders)
    await app.press(/^Basic/)
    await inspect(texts.storeOrderNumber)
  })

  test('notices pop up around a connection, and new versions are offered', async () => {
    const { app, service, texts, inspect } = await walkIn(environment)
    await app.press(texts.platformLogin)
    await app.fill(texts.platformEmail, seedEmail('popups'))
    await app.fill(texts.platformPassword, seedPassword)
    await app.press(texts.platformLogin)
    await inspect(texts.platformNotificationAcknowledge)
    await app.press(texts.platformNotificationViewDetails)
    await inspect(texts.platformNotificationDetail)
    // Returns to the notice, which reading its details hasn't acknowledged yet.
    await app.back()
    await app.press(texts.platformNotificationAcknowledge)
    await app.press(texts.simpleConnect)
    await inspect('whenever you connect')
    await app.press(texts.close)
    await inspect(texts.connected)
    // A reload counts as the next launch, which has a notice of its own.
    await app.reload()
    await inspect('The next launch brings another.')
    await app.press(texts.close)

    const { publish } = service.use(updatesProgramme)
    await app.goTo(texts.simpleMe)
    await app.press(texts.platformAbout)
    // Published while the app is open, so the check for updates has to find it. This one can be
    // declined, which leaves the app usable for the next.
    publish({ version: '2.0.0', notes: '- Quicker starts\n- Two more cities', isRequired: false })
    await app.press(texts.checkUpdate)
    await inspect('Quicker starts')
    await app.press(texts.cancel)
    // A higher version than the one just declined, and a required one, so the app shows another
    // tip.
    publish({ version: '3.0.0', notes: '- A new way to sign in', isRequired: true })
    await app.press(texts.checkUpdate)
    await inspect(texts.mandatoryUpdateTip)
  })

  test('a person routes a domain, keeps an app out, and follows a notice out of the app', async () => {
    // Installed before the app opens, so that it is there when the apps are listed.
    bareMachine().install('notes', { Name: 'Notes' })
    const { page, app, texts, inspect } = await walkIn(environment, { as: 'demo' })
    await app.press(texts.platformNotificationCenter)
    await app.press(/^Planned work/)
    await app.press('Read the news')
    await inspect(texts.externalLink)
    // Gets rid of the question about the link without following it.
    await app.reload()

    await app.goTo(texts.simpleMe)
    await app.press(texts.domainRouting)
    await app.press(texts.domainRoutingAdd)
    await app.fill(texts.domain, 'shop.test')
    await app.press(texts.save)
    await inspect('shop.test')
    await app.press(/^shop\.test/)
    await inspect(texts.delete)
    await app.press(texts.delete)
    // Waits until the domain is gone before leaving the page.
    await app.seesNo('shop.test')
    await app.back()

    await app.press(texts.advancedSettings)
    await app.press(begins(texts.appAccessControl))
    await app.press(texts.turnOn)
    await app.press(texts.search)
    // Typed at the keyboard and not filled in, so it arrives only if opening the search has put
    // the focus in its field.
    await page.keyboard.type('not')
    await app.tick(/^Notes/)
    await inspect('Notes')
    await app.back()
    // The second step back leaves the page itself, which has unsaved changes and asks about them.
    await app.back()
    await inspect(texts.saveChanges)
    await app.press(texts.confirm)
    await inspect(texts.allowLan)
  })

  test('the app is open elsewhere, and then fails to start', async () => {
    const { page, app, texts, inspect, visit, reopen, dataFolder, errors } =
      await walkIn(environment)
    const other = await visit('about:blank')
    await other.goto(page.url())
    // Taking over in the second tab is what makes the first one say that the app is open
    // elsewhere.
    await new App(other, environment.hands).press(texts.appUseHere)
    await inspect(texts.appOpenElsewhere)
    await other.close()
    // Written while the host is down, so that the next start reads it. `giveFreePort` writes
    // version 1, so 2 counts as newer data. `restart` wouldn't do here: it waits for the app to
    // have started, which this file prevents.
    await reopen(() => writeFileSync(join(dataFolder, 'preferences.json'), '{"version":2}'))
    await inspect(texts.initFailed, { needsFocus: false })
    // Takes the expected error out of the list as well as checking it. Left there, it would fail
    // the test at its end, when `walk` expects the list to be empty.
    expect(errors.splice(0)).toEqual([expect.stringMatching(/^NewerDataException/)])
    await app.press(texts.clearData)
    await inspect(texts.clearDataAndExitTip)
    // Declines to clear the data, so that leaving the app is tried with the data still in place.
    await app.press(texts.cancel)
    await app.press(texts.exit)
    await inspect(texts.appClosed, { needsFocus: false })
  })
})
