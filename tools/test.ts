// Runs every check and ends with a non-zero code when one of them fails. Arguments go to the tests only.
import { spawn } from 'node:child_process'
import { requireTestChromium } from './chromium.ts'
import { findOnPath, installFromDebian } from './programs.ts'

try {
  await requireTestChromium()
} catch (error) {
  console.error((error as Error).message)
  process.exit(1)
}
if (!findOnPath('curl') && !installFromDebian('curl')) {
  console.log('Install curl: without it, the tests of app access fail.')
}

const results = await Promise.all([
  check('types', 'tsc', []),
  check('lint and imports', 'oxlint', []),
  check('format', 'biome', ['check', '--error-on-warnings']),
])
results.push(await check('tests', 'vitest', ['run', ...process.argv.slice(2)], 'inherit'))
process.exit(results.every(Boolean) ? 0 : 1)

/** Runs one tool. Unless it writes to the terminal itself, its output shows only when it fails. */
function check(
  title: string,
  command: string,
  args: string[],
  stdout: 'pipe' | 'inherit' = 'pipe',
): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(command, args, { stdio: ['ignore', stdout, 'inherit'] })
    let output = ''
    child.stdout?.on('data', (text) => {
      output += text
    })
    child.on('error', (error) => {
      output = error.message
    })
    child.on('close', (code) => {
      if (code !== 0) console.log(output)
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${title}`)
      resolve(code === 0)
    })
  })
}
