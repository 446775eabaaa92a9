import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import { openInBrowser } from './desktop/open-in-browser.ts'
import { type HostOptions, type ListeningHost, openHost } from './host.ts'
import { StartError } from './start-error.ts'
import {
  AlreadyRunning,
  defaultDataFolder,
  defaultDownloadFolder,
  redirectFile,
} from './storage/data-folder.ts'
import { systemKeyring } from './storage/keyring.ts'

/** Runs Torvane for whoever typed the command, until Ctrl+C or until the app closes itself. */
export async function runHost(
  commandLine: string[],
  surroundings: Pick<HostOptions, 'pages' | 'playHosts'> = {},
): Promise<void> {
  try {
    const { opensPage, ...options } = readOptions(commandLine)
    const { address, host } = await startOrFind({ ...options, ...surroundings })
    console.log(`Torvane: ${address}`)
    if (opensPage) {
      console.log('If your browser doesn’t show it, paste the address there.')
      void openInBrowser(pathToFileURL(redirectFile(options.dataFolder)).href)
    }
    if (host) await finishStart(host)
  } catch (error) {
    if (!(error instanceof StartError)) throw error
    console.error(error.message)
    process.exitCode = 1
  }
}

/** Returns the URL of the page, also when another host serves it already. */
async function startOrFind(
  options: HostOptions,
): Promise<{ address: string; host?: ListeningHost }> {
  try {
    const host = await openHost({
      ...options,
      warmsUp: true,
      downloadFolder: defaultDownloadFolder(),
      keyring: systemKeyring(options.dataFolder),
    })
    return { address: host.pageAddress(), host }
  } catch (error) {
    if (!(error instanceof AlreadyRunning)) throw error
    const { link, ...others } = options
    if (!link) return { address: error.pageAddress }
    const { passOn } = await import('./desktop/links.ts')
    await passOn(link, error.pageAddress)
    return await startOrFind(others) // `passOn` has used up the key in the address.
  }
}

/** The part of the start that runs while the browser opens the page. */
async function finishStart(listening: ListeningHost): Promise<void> {
  const host = await listening.serve()
  // Handled only from now on: before, a signal ends the process at once, even during a build.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    const close = () => {
      void host.close()
      // One Ctrl+C may arrive twice, from the terminal and from npm. A later one ends the process at once.
      setTimeout(() => process.off(signal, close), 1000).unref()
    }
    process.on(signal, close)
  }
  try {
    const officeAddress = await host.officeAddress()
    if (officeAddress) console.log(`Back office: ${officeAddress}`)
  } catch (error) {
    await host.close()
    throw error
  }
}

/** Parses the host's options. The app reads its own from the same command line. */
function readOptions(commandLine: string[]): HostOptions & { opensPage: boolean } {
  try {
    const { values, positionals } = parseArgs({
      args: commandLine,
      allowPositionals: true,
      options: {
        data: { type: 'string', default: defaultDataFolder() },
        'platform-config': { type: 'string' },
        'no-open': { type: 'boolean', default: false },
      },
    })
    const config = values['platform-config']
    return {
      commandLine,
      dataFolder: resolve(values.data),
      link: readLink(positionals),
      passwordMask: readPasswordMask(process.env.TORVANE_PASSWORD_MASK),
      picked: config ? [config, `${config}.sig`] : [],
      opensPage: !values['no-open'],
    }
  } catch (error) {
    const [reason] = (error as Error).message.split('. ')
    throw new StartError(
      `${reason}.\nTorvane knows --data <folder>, --platform-config <file> and --no-open, and takes one link.`,
    )
  }
}

function readLink([link, ...others]: string[]): string | undefined {
  if (link === undefined || (URL.canParse(link) && others.length === 0)) return link
  throw new TypeError(`"${[link, ...others].join(' ')}" is no link`)
}

/** The mask comes from the environment, since every user of the machine can read the arguments of a process. */
function readPasswordMask(digits: string | undefined): Uint8Array | undefined {
  if (digits === undefined) return undefined
  if (/^[\da-f]{32}$/i.test(digits)) return Buffer.from(digits, 'hex')
  throw new TypeError('TORVANE_PASSWORD_MASK is not 32 hexadecimal digits')
}
