import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import type { ChannelEvent } from '../../device/channels.ts'
import type { CoreAnswer, CoreCall, CoreError } from '../../device/core-protocol.ts'
import { quickImports } from '../quick-imports.ts'
import type { FromCore, ToCore } from './main.ts'

export interface CoreProcess {
  /** Takes a call and returns its answer, both as JSON text. */
  invoke(call: string): Promise<string>
  stop(): Promise<void>
}

/**
 * Runs the core in a process of its own: heavy traffic never holds up the page's calls, and a core that runs out of
 * memory doesn't end the host. `onCrash` is called when it ends without having been stopped.
 */
export async function startCore(
  home: string,
  onEvent: (event: ChannelEvent) => void,
  onCrash: (reason: string) => void,
): Promise<CoreProcess> {
  const child = fork(fileURLToPath(new URL('main.ts', import.meta.url)), [home], {
    execArgv: quickImports,
    serialization: 'advanced',
    // Each DNS lookup blocks a thread of the pool until it is answered.
    env: { ...process.env, UV_THREADPOOL_SIZE: '32' },
  })
  const open = new Map<number, { call: string; answer: (text: string) => void }>()
  let lastNumber = 0
  let stopping = false
  let unanswered = 0

  child.on('message', (message: FromCore) => {
    if (message === 'ready') return
    if (!Array.isArray(message)) return onEvent(message)
    const [number, text] = message
    open.get(number)?.answer(text)
    open.delete(number)
  })
  const ended = new Promise<string>((resolve) => {
    child.once('exit', (code, signal) => resolve(`The core ended (${signal ?? `code ${code}`})`))
    child.on('error', ({ message }) => resolve(`The core can’t be reached (${message})`))
  })
  const invoke = (call: string): Promise<string> => {
    if (!child.connected) return Promise.resolve(coreUnavailable(call))
    const { promise, resolve } = Promise.withResolvers<string>()
    const number = ++lastNumber
    open.set(number, { call, answer: resolve })
    child.send([number, call] satisfies ToCore)
    return promise
  }
  const isReady = once(child, 'message').then(() => undefined)
  const failure = await Promise.race([isReady, ended])
  if (failure) throw new Error(failure)
  const watch = setInterval(() => {
    if (unanswered++ === maxUnanswered) child.kill('SIGKILL')
    else void invoke(question).then(() => (unanswered = 0))
  }, questionEveryMs)
  void ended.then((reason) => {
    clearInterval(watch)
    for (const { call, answer } of open.values())
      answer(refuseCall(call, 'transport_disconnected', reason))
    open.clear()
    if (!stopping) onCrash(reason)
  })

  return {
    invoke,
    async stop() {
      stopping = true
      child.kill()
      const isStuck = setTimeout(() => child.kill('SIGKILL'), stopTimeoutMs)
      await ended
      clearTimeout(isStuck)
    },
  }
}

/** How long a core may take to cut off its connections. */
const stopTimeoutMs = 3000
/** The health check: a core that hangs carries no traffic and never exits, so it is killed if it doesn't answer. */
const question = JSON.stringify({ id: 'watch', method: 'core.initialized' } satisfies CoreCall)
const questionEveryMs = 10_000
const maxUnanswered = 3

/** The answer to a call while no core runs. */
export function coreUnavailable(call: string): string {
  return refuseCall(call, 'core_unavailable', 'The core is not running')
}

function refuseCall(call: string, code: CoreError['code'], message: string): string {
  return JSON.stringify({ id: idOf(call), error: { code, message } } satisfies CoreAnswer)
}

function idOf(call: string): string {
  try {
    return (JSON.parse(call) as CoreCall).id
  } catch {
    // What isn't JSON has no id.
    return ''
  }
}
