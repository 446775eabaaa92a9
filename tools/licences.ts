import { existsSync, globSync, readdirSync, readFileSync } from 'node:fs'

interface Package {
  version: string
  license?: string
  dev?: boolean
}

/** The licences of every package, library or font, that is handed out with the built app. */
export function licencesOfPackages(): string {
  const lock: { packages: Record<string, Package> } = readJson('package-lock.json')
  return Object.entries(lock.packages)
    .filter(([folder, { dev }]) => folder && !dev && existsSync(folder))
    .map(([folder, { version, license }]) => {
      const title = `${folder.replace(/.*node_modules\//, '')} ${version} (${license})`
      return `${title}\n${'='.repeat(title.length)}\n\n${textOf(folder)}\n`
    })
    .join('\n\n')
}

/** A few packages bring no text: it stands with their sources. */
function textOf(folder: string): string {
  const files = readdirSync(folder).filter((name) => /^licen[cs]e/i.test(name))
  // This package installs the program, whose licence lies beside it.
  if (folder === 'node_modules/node')
    files.push(...globSync('node_modules/node-*/LICENSE', { cwd: folder }))
  if (files.length > 0)
    return files.map((name) => readFileSync(`${folder}/${name}`, 'utf8')).join('\n')
  return `See ${readJson(`${folder}/package.json`).repository.url}`
}

function readJson(file: string) {
  return JSON.parse(readFileSync(file, 'utf8'))
}
