/*
 * Checks that a withdrawal is requested at most once, whatever happens to the answers. Each test
 * signs in to the played service, fills in a form, and then delays, loses or fails chosen
 * requests. The results are read from two sides: the service's own ledger tells what was really
 * withdrawn, and the notifiers tell what the person would see.
 */
import { expect, test } from 'vitest'
import { seedEmail } from '../../../service/accounts.ts'
import { agentProgramme } from '../../../service/agent/programme.ts'
import { sampleAddress } from '../../../service/agent/terms.ts'
import { Refusal } from '../../../service/programme.ts'
import { signInAs } from '../testing/sign-in.ts'
import { withdrawFormProvider } from './form.ts'

async function fillIn() {
  const app = await signInAs('agent')
  const { withdrawals } = app.service.use(agentProgramme).ledger
  // The account may have withdrawals already, so made() lists just those added after this point.
  const former = withdrawals.length
  const open = (page: string) => {
    // The listener added by show is needed, because the form's provider isn't kept alive and would
    // lose the typed values without one.
    const form = app.show(withdrawFormProvider(page))
    form.edit({ amount: '59.99' })
    form.edit({ address: sampleAddress })
    return form
  }
  const made = () => withdrawals.slice(former).map(({ amount }) => amount)
  return { ...app, open, made, form: open('first') }
}

test('the balance after a withdrawal is not that of a load which began before it', async () => {
  const { service, agent, form, open, made } = await fillIn()
  const before = agent.state.overview!.balance!.available
  // This load is held back at the service, so its answer arrives after the withdrawal although the
  // request began before it.
  const stale = service.next('GET user/agent/overview').hold()
  const loaded = agent.refresh()
  await stale.arrived
  // Two presses on one form and one on a second page compete. The ledger may gain a single entry
  // of 5999 cents, from the typed 59.99.
  await Promise.all([form.submit(), form.submit(), open('second').submit()])
  stale.release()
  await Promise.all([loaded, agent.refresh()])
  expect([made(), agent.state.overview?.balance?.available]).toEqual([[5999], before - 5999n])
})

test('when its answer is lost, nothing is sent until the balance has come and an amount is entered anew', async () => {
  const { service, agent, form, open, made } = await fillIn()
  void service.next('POST user/agent/withdraw').lose()
  // The load that follows the lost answer fails too, so the balance stays unknown. The poll below
  // waits for that failure before the second page tries.
  void service.next('GET user/agent/overview').fail()
  await form.submit()
  await expect.poll(() => agent.state.error).not.toBeNull()
  await open('second').submit()
  await agent.refresh()
  // The balance is known again, but the amount was cleared, so this press stops at validation.
  await form.submit()
  expect(made()).toEqual([5999])
  expect(form.state).toMatchObject({ unconfirmed: 5999n, isDone: false, error: null })
})

test('a failed withdrawal isn’t taken for successful when another device has withdrawn the same amount', async () => {
  const { service, agent, form } = await fillIn()
  // Plays the other device by writing to the ledger directly. The balance now falls by exactly the
  // amount of the form, which must not count as proof of success.
  service.use(agentProgramme).ledger.withdraw(seedEmail('agent'), 5999, sampleAddress)
  void service.next('POST user/agent/withdraw').fail()
  await form.submit()
  await agent.refresh()
  expect(form.state).toMatchObject({
    unconfirmed: 5999n,
    isDone: false,
    error: 'The service has failed.',
  })
})

test('a refused withdrawal can be sent again, but not for another account', async () => {
  const { service, agent, form, made, become } = await fillIn()
  // A refusal is a definite answer: nothing was withdrawn, so the amount stays in the field and no
  // unconfirmed sum is kept.
  void service.next('POST user/agent/withdraw').fail(new Refusal(429, 'BUSY', 'Not now.'))
  await form.submit()
  await agent.refresh()
  expect([form.state.error, form.state.amount, form.state.isDone, agent.state.withdrawal]).toEqual([
    'Not now.',
    '59.99',
    false,
    null,
  ])
  // Signing in again, even under the same name, is enough: the form holds on to the notifier it
  // was built with, and its submit sends nothing.
  await become('agent')
  await form.submit()
  expect(made()).toEqual([])
})
