import untypedVariant from '@jitl/quickjs-wasmfile-release-sync'
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSSyncVariant,
  shouldInterruptAfterDeadline,
} from 'quickjs-emscripten-core'
import { type Json, parseJson, stringifyJson } from '../../common/json.ts'
import { longestRun, ranTooLong, type ScriptOutcome } from './script-outcome.ts'

/** 256 MB, in pages of WebAssembly. */
const mostMemory = 4096

/**
 * Calls the function `main` of a script with the given value.
 *
 * The script may come from outside. It runs in an interpreter of its own that knows no files, no network and nothing of
 * the page, and the interpreter in a piece of memory that can't grow past its limit.
 */
export async function runScript(script: string, argument: Json): Promise<ScriptOutcome> {
  const wasmMemory = new WebAssembly.Memory({ initial: 256, maximum: mostMemory })
  const engine = await newQuickJSWASMModuleFromVariant(newVariant(variant, { wasmMemory }))
  const context = engine.newContext()
  const { runtime } = context
  runtime.setInterruptHandler(shouldInterruptAfterDeadline(Date.now() + longestRun))
  const run = (code: string) => context.unwrapResult(context.evalCode(code))
  try {
    context.setProp(context.global, 'argument', context.newString(stringifyJson(argument)))
    run(quietConsole)
    run(script)
    const promise = run(callMain)
    context.unwrapResult(runtime.executePendingJobs())
    const answer = context.getPromiseState(promise)
    if (answer.type === 'pending') return { failure: 'script waits for what never comes' }
    return { returned: parseJson(context.getString(context.unwrapResult(answer))) }
  } catch (error) {
    const text = String(error)
    return text === 'InternalError: interrupted' ? ranTooLong : { failure: text }
  }
}

/** The package describes its default export as another kind of module than it is. */
const variant = untypedVariant as unknown as QuickJSSyncVariant

/** Scripts that people share write to it. */
const quietConsole = `
  globalThis.console = Object.fromEntries(
    ['debug', 'log', 'info', 'warn', 'error'].map((name) => [name, () => {}]),
  )`

const callMain = `
  (async () => JSON.stringify(await main(JSON.parse(argument))) ?? 'null')()`
