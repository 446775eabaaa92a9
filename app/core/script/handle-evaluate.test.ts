/*
 * Runs small scripts through `handleEvaluate` and checks the rewritten profile or the message that
 * the person gets. The cases cover failures of the script itself, answers that aren't an object,
 * the limits of the interpreter and endless scripts.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openProfile } from '../configuration/raw-profile.ts'
import { handleEvaluate } from './handle-evaluate.ts'

const config = { mode: 'rule', proxies: [{ name: '🇯🇵 Tokyo' }] }

test.each([
  ['function main(config) { delete config.mode; return config }'],
  ['const profile = 1, main = async ({ mode, ...rest }) => { console.log(mode); return rest }'],
])('a script rewrites the configuration: %s', async (script) => {
  // The script deletes `mode`, while `runScript` adds an empty 'proxy-providers' before the script
  // sees the profile.
  const { mode: _, ...rest } = config
  const rewritten = openProfile(await handleEvaluate(script, config))
  expect(rewritten).toEqual({ ...rest, 'proxy-providers': {} })
})

// A thrown string has no error name before it. The array of 2 ** 28 bytes alone equals the whole
// memory limit, 4096 pages of 64 KiB.
test.each([
  ['', "ReferenceError: 'main' is not defined"],
  ['function main() { throw new Error("No such line") }', 'Error: No such line'],
  ['function main() { throw "No such line" }', 'No such line'],
  ['function main() {}', 'script did not return a configuration object'],
  ['const main = () => []', 'script did not return a configuration object'],
  ['const main = () => new Promise(() => {})', 'script waits for what never comes'],
  ['const main = () => fetch("https://example.com")', "ReferenceError: 'fetch' is not defined"],
  ['const main = () => process.exit()', "ReferenceError: 'process' is not defined"],
  ['const main = () => import("node:fs")', "ReferenceError: could not load module 'node:fs'"],
  ['new Uint8Array(2 ** 28)', 'InternalError: out of memory'],
])('a person reads why "%s" made nothing', async (script, sentence) => {
  const failure = { name: 'MessageException', message: sentence }
  await expect(handleEvaluate(script, config)).rejects.toMatchObject(failure)
})

// The first script spins within a single call; the second keeps queueing jobs, so it has to be
// stopped while pending jobs run.
test.each([
  'const main = () => { for (;;) try { for (;;); } catch {} }',
  'const main = async () => { for (;;) await 0 }',
])('a script that never ends is stopped: %s', async (script) => {
  const start = performance.now()
  // The limit of 10,000 ms is passed at the eleventh call after the one that sets the deadline. A
  // worker would have its own `performance`, which this spy doesn't reach.
  const clock = vi.spyOn(performance, 'now')
  onTestFinished(() => clock.mockRestore())
  // Each call of `performance.now` advances the clock by a second.
  clock.mockImplementation(() => start + clock.mock.calls.length * 1000)
  await expect(handleEvaluate(script, config)).rejects.toThrow('script ran for too long')
})
