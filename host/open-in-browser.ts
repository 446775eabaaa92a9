import { spawn } from 'node:child_process'

/** Opens an address in the person's browser, where there is one. */
export function openInBrowser(address: string): void {
  const [command, ...options] = openers[process.platform] ?? desktopOpener()
  if (!command) return
  // Detached, or Ctrl+C here would close a browser that was started by this.
  const opener = spawn(command, [...options, address], { stdio: 'ignore', detached: true })
  opener.on('error', () => {}) // The address is on the terminal, too.
  opener.unref()
}

const openers: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

/** Without a desktop there would be a browser in the terminal, at best. */
function desktopOpener(): string[] {
  return process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? ['xdg-open'] : []
}
