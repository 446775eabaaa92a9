import { hash } from 'node:crypto'
import { type FSWatcher, watch } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { extname, isAbsolute, join } from 'node:path'
import { replaceFile } from '../storage/replace-file.ts'
import { dataFolders, type Entry, entryFolders, readEntries } from './entries.ts'

/**
 * Lists this machine's apps in the format of a phone. After the first listing, `onChange` is called when they change.
 * Icons are copied below `cache`, where the page can read them.
 */
export function createInstalledApps(cache: string, onChange: () => void) {
  let listed: Entry[] | undefined
  let watchers: FSWatcher[] = []
  const stopWatching = () => {
    for (const watcher of watchers) watcher.close()
  }
  return {
    [Symbol.dispose]: stopWatching,

    async getPackages(): Promise<string> {
      // Watches again each time, since a folder may have been created meanwhile.
      stopWatching()
      watchers = entryFolders().flatMap((folder) => watchIfPossible(folder, onChange))
      const byName = new Intl.Collator().compare
      listed = (await readEntries()).sort((one, other) => byName(one.name, other.name))
      return JSON.stringify(listed.map(toPackage))
    },

    /** Returns the path of a copy; null when the app has no icon that a page can show. */
    async getPackageIcon(packageName: string): Promise<string | null> {
      listed ??= await readEntries()
      const icon = listed.find(({ id }) => id === packageName)?.icon
      const source = icon && (await findIcon(icon))
      if (!source) return null
      const copy = join(cache, hash('sha256', packageName) + extname(source))
      await replaceFile(copy, await readFile(source))
      return copy
    },
  }
}

/** Returns no watcher for a folder that is missing or can't be watched. Its changes show at the next listing. */
function watchIfPossible(folder: string, onChange: () => void): FSWatcher[] {
  try {
    return [watch(folder, { persistent: false }, onChange).on('error', onChange)]
  } catch {
    return []
  }
}

const toPackage = ({ id, name, isSystem, changedAt }: Entry) => ({
  packageName: id,
  label: name,
  system: isSystem,
  internet: true,
  lastUpdateTime: changedAt,
})

async function findIcon(icon: string): Promise<string | undefined> {
  for (const file of placesOf(icon)) {
    const facts = await stat(file).catch(() => undefined)
    if (facts?.isFile() && facts.size <= maxIconBytes) return file
  }
  return undefined
}

const maxIconBytes = 2 * 1024 * 1024

/** The files to try for an icon: first those of the default theme "hicolor", then those of older apps. */
function placesOf(icon: string): string[] {
  if (isAbsolute(icon)) return picture.test(icon) ? [icon] : []
  const name = icon.replace(picture, '')
  const folders = [...sizes.map((size) => `icons/hicolor/${size}/apps`), 'icons', 'pixmaps']
  return folders.flatMap((folder) =>
    dataFolders().flatMap((data) => ['.png', '.svg'].map((end) => join(data, folder, name + end))),
  )
}

const picture = /\.(png|svg)$/
/** Icon sizes, those that suit a list row best first. */
const sizes = ['128x128', 'scalable', '96x96', '256x256', '64x64', '512x512', '48x48', '32x32']
