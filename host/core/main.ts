/** The core's own process: the host starts it, sends it calls, and is sent answers and events. */
import { randomUUID } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { CoreAnswer, CoreCall, CoreError, CoreEvent } from '../../device/core-protocol.ts'
import { DeviceError } from '../../device/device-error.ts'
import { createCore } from './core.ts'
import { CoreFailure } from './core-failure.ts'

/** A call as JSON text, with the number that its answer bears. */
export type ToCore = [number: number, call: string]
export type FromCore = 'ready' | [number: number, answer: string] | CoreEvent

const [home = ''] = process.argv.slice(2)
const spilledAnswers = join(home, 'core-answers')
/** In characters. A longer answer goes through a file. */
const longestAnswer = 256 * 1024

const send = (message: FromCore) => process.send?.(message)
const core = createCore(home, send)

async function answer(text: string): Promise<string> {
  const answered: CoreAnswer = { id: '' }
  try {
    const { id, method, arguments: options } = parseExactly(text) as CoreCall
    answered.id = id
    if (!Object.hasOwn(core, method))
      throw new CoreFailure('invalid_call', `The core has no method "${method}".`)
    answered.result = await (core[method] as (options: unknown) => unknown)(options ?? {})
  } catch (error) {
    answered.error = toCoreError(error)
  }
  const written = JSON.stringify(answered)
  return written.length > longestAnswer ? await spill(answered.id, written) : written
}

async function spill(id: string, written: string): Promise<string> {
  const file = join(spilledAnswers, `${randomUUID()}.json`)
  await mkdir(spilledAnswers, { recursive: true, mode: 0o700 })
  await writeFile(file, written, { mode: 0o600 })
  return JSON.stringify({ id, file } satisfies CoreAnswer)
}

/** Keeps every digit of an id. */
function parseExactly(text: string): unknown {
  return (JSON.parse as ParseWithSource)(text, (_key, value, { source }) =>
    typeof value === 'number' && !Number.isSafeInteger(value) && /^-?\d+$/.test(source ?? '')
      ? BigInt(source ?? '')
      : value,
  )
}

type ParseWithSource = (
  text: string,
  revive: (key: string, value: unknown, context: { source?: string }) => unknown,
) => unknown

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
// Without the host nobody could stop it any more.
process.on('disconnect', () => process.exit())
// Left over from calls whose page went away.
await rm(spilledAnswers, { recursive: true, force: true })
send('ready')
