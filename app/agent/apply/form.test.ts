/*
 * Tests the form with which an agent changes their subdomain. The spy on `checkSlug` still lets
 * requests through, and `asked` lists the subdomains they were for.
 */
import { expect, test, vi } from 'vitest'
import { signInAs } from '../testing/sign-in.ts'
import { applyFormProvider, filterSlug } from './form.ts'

async function change() {
  const app = await signInAs('agent')
  const asked = vi.spyOn(app.agent, 'checkSlug')
  const form = app.show(applyFormProvider('page', { isChange: true, slug: 'traveller' }))
  return { ...app, form, asked: () => asked.mock.calls.map(([slug]) => slug) }
}

test('the check of a subdomain is debounced, and late answers are ignored', async () => {
  const { service, form, asked } = await change()
  // A change schedules no check of the initial subdomain, so `check` is null and nothing is sent.
  await form.submit()
  expect(form.state).toMatchObject({ attempted: true, isDone: false, error: null })

  const late = service.next('GET user/agent/slug/check').hold()
  // The texts become `l`, `lu` and `lucky`. Each restarts the pause of 300 ms, so only `lucky` is
  // asked for.
  for (const text of ['L', 'Lu_', 'Luck y']) form.setSlug(filterSlug(text))
  await late.arrived
  form.setSlug('www')
  late.release()
  await expect.poll(() => form.state.check).toMatchObject({ slug: 'www', reason: 'reserved' })
  expect(asked()).toEqual(['lucky', 'www'])
})

test('a failed check is shown, and repeated when the form is submitted', async () => {
  const { service, agent, form } = await change()
  void service.next('GET user/agent/slug/check').fail()
  form.setSlug('lucky')
  await expect.poll(() => form.state.checkError).toBe('The service has failed.')
  // Only one failure was queued, so the repeated check succeeds and the change is sent.
  await form.submit()
  expect(form.state.isDone).toBe(true)
  expect(agent.state.overview?.domain?.pendingChange?.slug).toBe('lucky')
})
