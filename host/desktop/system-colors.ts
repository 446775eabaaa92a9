import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { SystemColors } from '../../device/system.ts'

/** The accent colour of a Linux desktop. */
export async function readSystemColors(): Promise<SystemColors> {
  // Without a session bus there is no answer, and starting a program takes time.
  if (!process.env.DBUS_SESSION_BUS_ADDRESS && !process.env.XDG_RUNTIME_DIR) return {}
  try {
    const { stdout } = await promisify(execFile)('gdbus', question.split(' '))
    return { accent: readColor(stdout) }
  } catch {
    return {} // There is no such desktop here, or it knows no accents.
  }
}

const question =
  'call --session --timeout 1 --dest org.freedesktop.portal.Desktop --object-path /org/freedesktop/portal/desktop --method org.freedesktop.portal.Settings.Read org.freedesktop.appearance accent-color'

/** Red, green and blue from 0 to 1: "(<<(0.2, 0.5, 0.9)>>,)". Anything outside stands for no choice. */
function readColor(answer: string): number | undefined {
  const parts = answer.match(/[\d.-]+/g)?.map(Number) ?? []
  if (parts.length !== 3 || parts.some((part) => !(part >= 0 && part <= 1))) return undefined
  return parts.reduce((color, part) => color * 256 + Math.round(part * 255), 0xff)
}
