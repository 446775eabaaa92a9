import { spawn } from 'node:child_process'

/** Opens an address in the person's browser or mail program. Returns false when there is none. */
export async function openInBrowser(address: string): Promise<boolean> {
  const [command, ...options] = openers[process.platform] ?? desktopOpener()
  if (!command) return false
  // Detached, or Ctrl+C here would close a browser that was started by this.
  const opener = spawn(command, [...options, address], { stdio: 'ignore', detached: true })
  opener.unref()
  return await new Promise((resolve) => {
    opener.on('error', () => resolve(false))
    opener.on('exit', (code) => resolve(code === 0))
    // Some openers run for as long as the browser.
    setTimeout(resolve, 2000, true).unref()
  })
}

const openers: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

/** Without a desktop session, xdg-open could at best open a browser in the terminal. */
function desktopOpener(): string[] {
  return process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? ['xdg-open'] : []
}
