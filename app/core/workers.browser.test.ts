/*
 * Runs both worker tasks in a real browser, where a script's result feeds the build of a
 * configuration.
 */
import { expect, test } from 'vitest'
import { makeRealProfile } from './configuration/make-real-profile.ts'
import { makeRealProfileTask } from './configuration/make-real-profile-task.ts'
import { openProfile } from './configuration/raw-profile.ts'
import { stateOf } from './configuration/testing/state-of.ts'
import { handleEvaluate } from './script/handle-evaluate.ts'

test('a script and the build of a configuration run on workers of the page', async () => {
  const script = 'function main(config) { return { ...config, rules: ["MATCH,DIRECT"] } }'
  const config = openProfile(await handleEvaluate(script, { proxies: [] }))
  expect(config).toEqual({ 'proxy-providers': {}, proxies: [], rules: ['MATCH,DIRECT'] })
  const state = stateOf(config)
  // The task has to give the same result as the direct call on the page.
  expect(await makeRealProfileTask(state)).toEqual(makeRealProfile(state))
  // A failure must come back from the task with its message, which names the faulty entry.
  await expect(makeRealProfileTask(stateOf({ proxies: [1] }))).rejects.toThrow('proxies[0]')
})
