// The first step of every npm script: installs what is missing, then runs tools/<name>.ts with the
// project's own Node. This file alone must run with any Node that can run npm.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const bin = join(root, 'node_modules', '.bin')
const node = join(bin, 'node')
const onWindows = process.platform === 'win32'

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
const program = spawn(node, [join(root, 'tools', `${name}.ts`), ...options], {
  cwd: root,
  stdio: 'inherit',
  shell: onWindows,
  env: {
    ...process.env,
    PATH: bin + delimiter + process.env.PATH,
    // Without it, every start strips the types from the same sources again.
    NODE_COMPILE_CACHE: join(root, '.cache', 'node'),
  },
})
// The program decides how to end; this one waits for it.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal))
program.on('exit', (code) => process.exit(code ?? 1))

/** Compares what is locked with what npm noted down when it had installed it. */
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
