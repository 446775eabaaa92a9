import untypedVariant from '@jitl/quickjs-wasmfile-release-sync'
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSSyncVariant,
} from 'quickjs-emscripten-core'
import { stringifyJson } from '../../common/records/json.ts'
import { openProfile, packProfile, type RawProfile } from '../configuration/raw-profile.ts'
import { ranTooLong, type ScriptOutcome, scriptTimeoutMs } from './script-outcome.ts'

/** 256 MB, in pages of WebAssembly. */
const maxMemoryPages = 4096

/**
 * Runs the function `main` of a script, which rewrites a profile.
 *
 * The script may come from outside. So it runs in an interpreter without access to files, the network or the page, and
 * with limited memory.
 */
export async function runScript(script: string, raw: RawProfile): Promise<ScriptOutcome> {
  const profile = stringifyJson({ 'proxy-providers': {}, ...openProfile(raw) })
  const wasmMemory = new WebAssembly.Memory({ initial: 256, maximum: maxMemoryPages })
  const engine = await newQuickJSWASMModuleFromVariant(newVariant(variant, { wasmMemory }))
  const context = engine.newContext()
  const { runtime } = context
  const deadline = performance.now() + scriptTimeoutMs
  runtime.setInterruptHandler(() => performance.now() > deadline)
  const run = (code: string) => context.unwrapResult(context.evalCode(code))
  try {
    run(quietConsole)
    const rewrite = run(rewriteWith)
    run(script)
    const options = [run('main'), context.newString(profile)]
    const promise = context.unwrapResult(
      context.callFunction(rewrite, context.undefined, ...options),
    )
    context.unwrapResult(runtime.executePendingJobs())
    const answer = context.getPromiseState(promise)
    if (answer.type === 'pending') return { failure: 'script waits for what never comes' }
    const json = context.getString(context.unwrapResult(answer))
    if (json.startsWith('{')) return { profile: packProfile(json) }
    return { failure: 'script did not return a configuration object' }
  } catch (error) {
    // An interrupted script throws various errors, depending on where it was.
    if (performance.now() > deadline) return ranTooLong
    return { failure: String(error).replace(/^QuickJSUnwrapError: /, '') }
  }
}

/** The package's types describe its default export wrongly. */
const variant = untypedVariant as unknown as QuickJSSyncVariant

/** A `console` that does nothing, for scripts that log. */
const quietConsole = `
  globalThis.console = Object.fromEntries(
    ['debug', 'log', 'info', 'warn', 'error'].map((name) => [name, () => {}]),
  )`

const rewriteWith = `
  async (main, profile) => JSON.stringify(await main(JSON.parse(profile))) ?? 'null'`
