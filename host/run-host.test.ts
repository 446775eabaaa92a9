/*
 * Runs the command in child processes whose start must fail, and checks the sentence on standard
 * error and the exit code. `run` never rejects, so a failed start is an ordinary result to
 * compare.
 */
import { execFile } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { temporaryFolder } from './testing/test-device.ts'

const main = fileURLToPath(new URL('main.ts', import.meta.url))

/** Runs the command until it ends by itself, and returns what it has printed. */
function run(
  options: string[],
  env: NodeJS.ProcessEnv = {},
): Promise<{ code: unknown; output: string }> {
  return new Promise((resolve) => {
    // `env` replaces the whole environment, so a variable from the tester's shell can't change a
    // case. `output` is standard error.
    execFile(process.execPath, [main, '--no-open', ...options], { env }, (error, _, output) =>
      resolve({ code: error?.code, output }),
    )
  })
}

test('a start that fails tells the person what to do', async () => {
  const inFolder = ['--data', temporaryFolder()]
  // All three processes start here; the loop then awaits them in order.
  const cases = [
    [
      run([], { HOME: '/dev/null' }),
      /can’t use its folder \/dev\/null.*name another folder with --data/s,
    ],
    [run(inFolder, { TORVANE_PASSWORD_MASK: 'mine' }), /MASK is not 32 hexadecimal digits/],
    [run([...inFolder, '--port', '80']), /Unknown option '--port'.*Torvane knows --data <folder>/s],
  ] as const
  for (const [ended, sentence] of cases) {
    const { code, output } = await ended
    expect(output).toMatch(sentence)
    expect(output, 'no stack').not.toMatch(/^ +at /m)
    expect(code).toBe(1)
  }
})
