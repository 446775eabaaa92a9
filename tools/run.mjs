// The first step of every npm script: installs what is missing, then runs tools/<name>.ts with the
// project's own Node. This file alone must run with any Node that can run npm.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const bin = join(root, 'node_modules', '.bin')
const onWindows = process.platform === 'win32'

const locked = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex')
const stamp = join(root, 'node_modules', '.installed')

if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== locked) {
  console.log('Installing packages …')
  const install = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: onWindows,
  })
  if (install.status !== 0) {
    console.error('Installing the packages failed. Check the connection and try again.')
    process.exit(1)
  }
  writeFileSync(stamp, locked)
}

const [name, ...rest] = process.argv.slice(2)
const run = spawnSync(join(bin, 'node'), [join(root, 'tools', `${name}.ts`), ...rest], {
  stdio: 'inherit',
  shell: onWindows,
  env: { ...process.env, PATH: bin + delimiter + process.env.PATH },
})
process.exit(run.status ?? 1)
