import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { onTestFinished } from 'vitest'

/**
 * Runs what `npm start` runs, until the running test has finished, and returns the URLs that it prints. It opens no
 * browser, unless a test has put a program of its own in the place of `xdg-open`.
 */
export async function start(dataFolder: string, { opensBrowser = false } = {}) {
  const options = ['tools/start.ts', '--data', dataFolder, ...(opensBrowser ? [] : ['--no-open'])]
  const program = spawn(process.execPath, options, {
    stdio: ['ignore', 'pipe', 'inherit'],
    // Leaves the developer's own keyring and browser alone.
    env: {
      ...process.env,
      DBUS_SESSION_BUS_ADDRESS: 'disabled:',
      DISPLAY: opensBrowser ? ':0' : '',
      WAYLAND_DISPLAY: '',
    },
  })
  const ended = once(program, 'exit')
  onTestFinished(async () => {
    program.kill()
    await ended
  })
  let output = ''
  program.stdout.setEncoding('utf8').on('data', (text) => (output += text))

  /** Waits until the output matches the pattern, and returns its first group. */
  const printed = async (pattern: RegExp): Promise<string> => {
    while (!pattern.test(output)) {
      if (program.exitCode !== null) throw new Error(`No ${pattern} in: ${output}`)
      await Promise.race([once(program.stdout, 'data'), ended])
    }
    return pattern.exec(output)![1]!
  }
  const address = await printed(/^Torvane: (\S+)\n/m)
  const office = await printed(/^Back office: (\S+)\n/m)
  return { address, office, program, ended, printed }
}

/** Whether an error is more than a broken connection: the host may end while the app preloads its pages. */
export const isNotCutOff = (error: string) => !/net::ERR_(CONNECTION|EMPTY_RESPONSE)/.test(error)
