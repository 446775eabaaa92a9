import { readdirSync, readFileSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { pauses } from './pauses.ts'

/** An installed app, as its freedesktop entry describes it. */
export interface Entry {
  id: string
  /** In the language of the person's session. */
  name: string
  /** Whether the menu hides the app or lists it among the settings. */
  isSystem: boolean
  /** Milliseconds since the epoch. */
  changedAt: number
  /** A name or a path; empty when it has none. */
  icon: string
  /** The command line. It is parsed to find the app's program, and never run. */
  command: string
}

/** Reads all entries. Of several with the same id the first counts, even if it only marks the app as removed. */
export async function readEntries(): Promise<Entry[]> {
  const files = new Map<string, string>()
  for (const folder of entryFolders()) {
    for (const file of entryFilesIn(folder)) {
      const id = file.slice(0, -ending.length).replaceAll('/', '-')
      if (!files.has(id)) files.set(id, join(folder, file))
    }
  }
  const nameKeys = [...languages().map((language) => `Name[${language}]`), 'Name']
  const entries: Entry[] = []
  const pause = pauses()
  for (const [id, file] of files) {
    await pause()
    const entry = readEntry(id, file, nameKeys)
    if (entry) entries.push(entry)
  }
  return entries
}

export const entryFolders = (): string[] => dataFolders().map((data) => join(data, 'applications'))

/** The XDG data directories, the person's own first. Systems other than Linux have none. */
export function dataFolders(): string[] {
  if (process.platform !== 'linux') return []
  const { XDG_DATA_HOME: own, XDG_DATA_DIRS: shared } = process.env
  return [
    own || join(homedir(), '.local', 'share'),
    ...(shared || '/usr/local/share:/usr/share').split(':'),
  ].filter(isAbsolute)
}

const ending = '.desktop'

function entryFilesIn(folder: string): string[] {
  try {
    const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    return files.filter((file) => file.endsWith(ending))
  } catch (error) {
    // Few machines have all the folders, and a session may name those of another user.
    if (['ENOENT', 'ENOTDIR', 'EACCES'].includes((error as { code: string }).code)) return []
    throw error
  }
}

/** The session's languages, best first: "sr_RS@latin", "sr_RS", "sr@latin" and "sr" for "sr_RS.UTF-8@latin". */
function languages(): string[] {
  const { LC_ALL, LC_MESSAGES, LANG } = process.env
  const locale = LC_ALL || LC_MESSAGES || LANG || ''
  const [, language, country = '', modifier = ''] =
    /^([a-z]+)(_\w+)?(?:\.[^@]*)?(@.+)?$/.exec(locale) ?? []
  if (!language) return []
  return [country + modifier, country, modifier, ''].map((rest) => language + rest)
}

function readEntry(id: string, file: string, nameKeys: string[]): Entry | undefined {
  try {
    const facts = statSync(file)
    if (!facts.isFile()) return undefined
    const text = readFileSync(file, 'utf8')
    const [group = ''] = text.split(/^\[Desktop Entry\]\s*$/m)[1]?.split('\n[') ?? []
    const field = (key: string) => valueOf(group, key)
    const name = nameKeys.map(field).find(Boolean)
    if (!name || field('Type') !== 'Application' || field('Hidden') === 'true') return undefined
    return {
      id,
      name,
      isSystem:
        field('NoDisplay') === 'true' || field('Categories').split(';').includes('Settings'),
      changedAt: Math.floor(facts.mtimeMs),
      icon: field('Icon'),
      command: field('Exec'),
    }
  } catch {
    // An unreadable entry, such as a dangling link, is skipped.
    return undefined
  }
}

function valueOf(group: string, key: string): string {
  const line = [`\n${key}=`, `\n${key} =`].find((start) => group.includes(start))
  const [value = ''] = (line && group.split(line, 2)[1]?.split('\n', 1)) || []
  return value.trim().replace(/\\([sntr\\])/g, (_, letter) => (letter === '\\' ? letter : ' '))
}
