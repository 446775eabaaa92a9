import { hash } from 'node:crypto'
import { type FSWatcher, watch } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { extname, isAbsolute, join } from 'node:path'
import { replaceFile } from '../storage/replace-file.ts'
import { dataFolders, type Entry, entryFolders, readEntries } from './entries.ts'

/**
 * Tells the page of this machine's apps, in the words of a phone, and once they were listed also when they change. The
 * page can read only what is below `cache`.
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
      // Anew each time: a folder may have come since.
      stopWatching()
      watchers = entryFolders().flatMap((folder) => watchIfPossible(folder, onChange))
      const byName = new Intl.Collator().compare
      listed = (await readEntries()).sort((one, other) => byName(one.name, other.name))
      return JSON.stringify(listed.map(toPackage))
    },

    /** The path of a copy; null when the app has no icon that a page can show. */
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

/** Few machines have all the folders. What changes in one that can't be watched shows at the next listing. */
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
    if (facts?.isFile() && facts.size <= largestIcon) return file
  }
  return undefined
}

const largestIcon = 2 * 1024 * 1024

/** The theme that every app installs its icon into, and then the place of older ones. */
function placesOf(icon: string): string[] {
  if (isAbsolute(icon)) return picture.test(icon) ? [icon] : []
  const name = icon.replace(picture, '')
  const folders = [...sizes.map((size) => `icons/hicolor/${size}/apps`), 'icons', 'pixmaps']
  return folders.flatMap((folder) =>
    dataFolders().flatMap((data) => ['.png', '.svg'].map((end) => join(data, folder, name + end))),
  )
}

const picture = /\.(png|svg)$/
/** Those that suit a row best come first. */
const sizes = ['128x128', 'scalable', '96x96', '256x256', '64x64', '512x512', '48x48', '32x32']
