import { CoreHandlerInterface } from '../app/core/bridge/handler-interface.ts'
import { makeRealProfileTask } from '../app/core/configuration/make-real-profile-task.ts'
import { packProfile } from '../app/core/configuration/raw-profile.ts'
import { stateOf } from '../app/core/configuration/testing/state-of.ts'

/** Builds a configuration from the core's answer, and returns for how long the page was blocked at most. */
async function build(answer: string): Promise<number> {
  const rawConfig = packProfile(answer)
  return await longestBlock(() => makeRealProfileTask({ ...stateOf({}), rawConfig }))
}

/** The same when the core reads the profile itself, and the app builds only the part over it. */
async function buildOver(answer: string): Promise<number> {
  const spilled = new TextEncoder().encode(answer)
  const channels = { call: async () => '{"id":"1","file":"answer"}' }
  const files = { readBytes: async () => spilled, remove: async () => {} }
  const core = new CoreHandlerInterface(channels as never, files as never)
  return await longestBlock(async () => {
    const { config, fallbackTarget } = await core.getProfileBase('')
    await makeRealProfileTask({ ...stateOf({}), rawConfig: config, fallbackTarget })
  })
}

/** The longest time for which the page is blocked during a task, in milliseconds. */
async function longestBlock(task: () => Promise<unknown>): Promise<number> {
  const { port1, port2 } = new MessageChannel()
  let longest = 0
  let last = performance.now()
  port1.onmessage = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
    port2.postMessage(null)
  }
  port2.postMessage(null)
  await task()
  port1.close()
  return longest
}

const wait = () => longestBlock(() => new Promise((resolve) => setTimeout(resolve, 300)))

const page = { build, buildOver, wait }
export type ConfigurationPage = typeof page
Object.assign(globalThis, page)
