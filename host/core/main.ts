/** The core's own process: the host starts it, sends it calls, and is sent answers and events. */

import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { flushCompileCache } from 'node:module'
import { join } from 'node:path'
import type { ChannelEvent } from '../../device/channels.ts'
import type { CoreAnswer, CoreCall, CoreError } from '../../device/core-protocol.ts'
import { DeviceError } from '../../device/device-error.ts'
import { createCore } from './core.ts'
import { CoreFailure } from './core-failure.ts'
import { parseWithDigits } from './exact-json.ts'
import { loadLibraries } from './libraries.ts'
import { batchReports } from './reports.ts'

/** A call as JSON text, after a number that its answer repeats. */
export type ToCore = [number: number, call: string]
export type FromCore = 'ready' | [number: number, answer: string] | ChannelEvent

// Node creates an error at the ordinary end of a connection too, and the stack traces take a tenth of all the time.
Error.stackTraceLimit = 0

const [home = ''] = process.argv.slice(2)
const spilledAnswers = join(home, 'core-answers')
/** In characters. A longer answer is passed in a file. */
const maxInlineAnswerLength = 256 * 1024

const send = (message: FromCore) => process.send?.(message)
const core = createCore(
  home,
  batchReports(
    (event) => send({ method: 'event', argument: event }),
    (reports) => send({ method: 'reports', argument: JSON.stringify(reports) }),
  ),
)

async function answer(text: string): Promise<string> {
  let id = ''
  try {
    const call = parseWithDigits(text, exactId) as CoreCall
    id = call.id
    if (!Object.hasOwn(core, call.method))
      throw new CoreFailure('invalid_call', `The core has no method "${call.method}".`)
    const method = core[call.method] as (options: unknown) => unknown
    const written = write({ id, result: await method(call.arguments ?? {}) })
    return written.length > maxInlineAnswerLength ? await spill(id, written) : written
  } catch (error) {
    return write({ id, error: toCoreError(error) })
  }
}

const write = (answer: CoreAnswer) => JSON.stringify(answer)

async function spill(id: string, written: string): Promise<string> {
  const file = join(spilledAnswers, `${randomUUID()}.json`)
  await mkdir(spilledAnswers, { recursive: true, mode: 0o700 })
  await writeFile(file, written, { mode: 0o600 })
  return write({ id, file })
}

/** Reads a 64-bit id as a bigint, since a number would round it. */
const exactId = (written: string, value: number) =>
  !Number.isSafeInteger(value) && /^-?\d+$/.test(written) ? BigInt(written) : value

function toCoreError(error: unknown): CoreError {
  if (error instanceof CoreFailure) {
    const { code, message, details } = error
    return { code, message, details }
  }
  const { message } = error as Error
  return { code: error instanceof DeviceError ? 'invalid_call' : 'internal_error', message }
}

process.on('message', ([number, call]: ToCore) => {
  void answer(call).then((text) => send([number, text]))
})
// Soon after its first call the core is idle, as the app waits for the service. That is the time to load libraries.
process.once('message', () => {
  setTimeout(() => {
    loadLibraries()
    flushCompileCache()
  }, 30)
})
// Ctrl+C and the end of a terminal reach all its processes, but the host decides when the core ends.
for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => {})
/** Cuts off the open connections first: the system would end them in order, and half a file would look complete. */
const end = () => void Promise.resolve(core['listener.stop']()).finally(() => process.exit())
process.on('SIGTERM', end)
// Without the host nobody could stop it any more. A message to it may fail before its end is noticed.
process.on('disconnect', end).on('error', end)
// Removes answers that no page has fetched.
rmSync(spilledAnswers, { recursive: true, force: true })
send('ready')
// Writes the cache for the next start now: Node would do so at its exit, but the host ends this process by a signal.
flushCompileCache()
