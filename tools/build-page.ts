import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { builtInConfigFile } from './built-in-config.ts'
import { licencesOfPackages } from './licences.ts'

const sources = ['app', 'device', 'kit', 'index.html', 'package-lock.json', 'vite.config.ts']
const stamp = 'dist/.sources'

/** Builds the page into dist/, unless its sources are those of the last build. */
export async function buildPage(): Promise<void> {
  const state = stateOfSources()
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return
  console.log('Building the page …')
  // The caller may run in another mode, which would build the slow development version of React.
  process.env.NODE_ENV = 'production'
  const { build } = await import('vite')
  await build({ logLevel: 'warn' })
  writeFileSync('dist/licences.txt', licencesOfPackages())
  writeFileSync(stamp, state)
}

/** Detects changes by names, sizes and times, without reading every file at each start. */
function stateOfSources(): string {
  const hash = createHash('sha256')
  const add = (path: string) => {
    if (/\.test\.tsx?$|\/testing$/.test(path)) return
    const file = statSync(path)
    if (file.isDirectory()) for (const name of readdirSync(path)) add(`${path}/${name}`)
    else hash.update(`${path} ${file.size} ${file.mtimeMs}\n`)
  }
  sources.forEach(add)
  hash.update(readFileSync(builtInConfigFile()))
  return hash.digest('hex')
}
