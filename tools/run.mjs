// The first step of every npm script: installs what is missing, then runs tools/<name>.ts with the
// project's own Node. This file alone must run with any Node that can run npm.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, realpathSync } from 'node:fs'
import * as module from 'node:module'
import { delimiter, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const bin = join(root, 'node_modules', '.bin')
const onWindows = process.platform === 'win32'
const node = join(root, 'node_modules', 'node', 'bin', onWindows ? 'node.exe' : 'node')

if (!isInstalled()) {
  console.log('Installing packages …')
  const install = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: onWindows,
  })
  if (install.status !== 0 || !isInstalled()) {
    console.error('The packages could not be installed. Check the connection and try again.')
    process.exit(1)
  }
}

const [name, ...options] = process.argv.slice(2)
const program = join(root, 'tools', `${name}.ts`)
// Without the compile cache, every start strips the types from the same sources again.
const compileCache = join(root, '.cache', 'node')
process.env.NODE_COMPILE_CACHE = compileCache
process.env.PATH = bin + delimiter + process.env.PATH
// Each DNS lookup blocks a thread until it is answered. By default, two silent names would hold up all requests.
process.env.UV_THREADPOOL_SIZE = '16'
process.chdir(root)

if (realpathSync(process.execPath) === realpathSync(node)) {
  module.enableCompileCache(compileCache)
  process.argv.splice(1, 2, program)
  await import(pathToFileURL(program).href)
} else {
  const running = spawn(node, [program, ...options], { stdio: 'inherit' })
  // Signals are passed on: the program decides how to end, and this process waits for it.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => running.kill(signal))
  }
  running.on('exit', (code) => process.exit(code ?? 1))
}

/** Compares package-lock.json with the copy that npm has left in node_modules. */
function isInstalled() {
  const noted = join(root, 'node_modules', '.package-lock.json')
  if (!existsSync(node) || !existsSync(noted)) return false
  const installed = packagesOf(noted)
  return Object.entries(packagesOf(join(root, 'package-lock.json'))).every(
    // An optional package may be one for another kind of machine.
    ([path, { version, optional }]) =>
      path === '' || optional || installed[path]?.version === version,
  )
}

function packagesOf(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages
}
