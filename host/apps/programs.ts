import { readFile, realpath, stat } from 'node:fs/promises'
import { basename, delimiter, dirname, isAbsolute, join } from 'node:path'

/** A file that runs when an app is started. */
export interface Program {
  /** With all symbolic links resolved. */
  path: string
  /** How many wrapper scripts lie before it. */
  depth: number
}

/** Finds the programs that a command line starts, also through wrapper scripts, without running anything. */
export async function programsOf(command: readonly string[], depth = 0): Promise<Program[]> {
  const path = await programOf(command)
  if (!path) return []
  const wrapped = depth < 4 ? commandsIn(await readShellScript(path), path) : []
  const behind = await Promise.all(wrapped.map((words) => programsOf(words, depth + 1)))
  return [{ path, depth }, ...behind.flat()]
}

/** Returns the program of a command line: for an interpreter the script that it runs, for a launcher undefined. */
export async function programOf(command: readonly string[]): Promise<string | undefined> {
  const start = command.findIndex((word) => !prelude.test(word))
  const [name, ...rest] = start < 0 ? [] : command.slice(start)
  const path = name && (await locate(name))
  if (!path) return undefined
  const names = [basename(name), basename(path)]
  if (names.some((one) => launchers.test(one))) return undefined
  if (!names.some((one) => interpreters.test(one))) return path
  // After any other option, the next word may be a library or a piece of code.
  const script = rest.find((word) => !/^(-jar|-[BEIOsSu]+|--[\w-]+=.*|-[DX].+)$/.test(word))
  const facts = script && isAbsolute(script) && (await stat(script).catch(() => undefined))
  return facts ? await realpath(script) : undefined
}

/** Whether the file is an interpreter or a launcher, which many apps share. */
export function isShared(path: string): boolean {
  return interpreters.test(basename(path)) || launchers.test(basename(path))
}

/** Splits a command line as a shell and a desktop entry both do. */
export function wordsOf(line: string): string[] {
  const words = line.match(/(?:"(?:\\.|[^"\\])*"|'[^']*'|\\.|[^\s"'\\])+/g) ?? []
  return words.map((word) =>
    word.replace(
      /"((?:\\.|[^"\\])*)"|'([^']*)'|\\(.)/g,
      (_, double?: string, single?: string, escaped?: string) =>
        double?.replace(/\\(.)/g, '$1') ?? single ?? escaped ?? '',
    ),
  )
}

const prelude = /^((\/usr\/bin\/)?env|exec|nohup|\w+=.*)$/

// Programs that many apps run in, or are started by.
const interpreters =
  /^((ba|da|k|z|fi)?sh|python|pypy|perl|ruby|php|lua(jit)?|tclsh|wish|guile|node(js)?|deno|bun|electron|[cg]js(-console)?|java|mono(-sgen)?|dotnet|pwsh|julia|R(script)?|racket|love|nw|qml(scene)?)[\d.]*$/
const launchers =
  /^(flatpak|snap|bwrap|firejail|wine.*|xdg-open|gio|gtk4?-launch|gapplication|exo-open|kioclient\d?|dbus-.+|systemd-run|sudo|pkexec|busybox|ld-.+)$/

async function locate(name: string): Promise<string | undefined> {
  const folders = name.includes('/') ? [''] : (process.env.PATH ?? '').split(delimiter)
  for (const path of folders.map((folder) => join(folder, name)).filter(isAbsolute)) {
    const real = await realpath(path).catch(() => undefined)
    if (real) return real
  }
  return undefined
}

/** Returns an empty text for a file that is no shell script. */
async function readShellScript(path: string): Promise<string> {
  try {
    const facts = await stat(path)
    const text = facts.isFile() && facts.size < 64 * 1024 ? await readFile(path, 'utf8') : ''
    return /^#!.*\b(ba|da)?sh\b/.test(text) ? text : ''
  } catch {
    // A program may be executable but not readable.
    return ''
  }
}

/** The commands that a script runs by `exec` or passes its arguments to, with its plain variables expanded. */
function commandsIn(script: string, path: string): string[][] {
  const variables = new Map<string, string>()
  const expand = (text: string) =>
    text
      // However a script uses `dirname`, it means its own folder.
      .replace(/`[^`]*dirname[^`]*`|\$\(.*dirname.*\)|\$\{0%\/\*\}/, () => dirname(path))
      .replace(/\$\{(\w+)\}|\$(\w+)/g, (all, braced, bare) => variables.get(braced ?? bare) ?? all)
  const commands: string[][] = []
  for (const line of script.replaceAll('\\\n', ' ').split('\n')) {
    const words = wordsOf(expand(line).replace(/^\s*export\s|(?<=exec)\s+-a\s+\S+/, ''))
    const [, name, value = ''] = /^(\w+)=(.*)/.exec(words[0] ?? '') ?? []
    if (name && words.length === 1) variables.set(name, value)
    else if (words[0] === 'exec' || (words[0]?.startsWith('/') && words.includes('$@')))
      commands.push(words)
  }
  return commands
}
