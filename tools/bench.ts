// Runs the benchmarks named on the command line, or all of them, one after another.
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'

const ending = '.bench.ts'
const all = readdirSync('bench')
  .filter((file) => file.endsWith(ending))
  .map((file) => file.slice(0, -ending.length))
const named = process.argv.slice(2)
const unknown = named.filter((name) => !all.includes(name))
if (unknown.length > 0) {
  console.error(`There is no benchmark "${unknown.join('", "')}". There are: ${all.join(', ')}.`)
  process.exit(1)
}

for (const name of named.length > 0 ? named : all) {
  console.log(`\n${name}`)
  const { status } = spawnSync(process.execPath, [`bench/${name}${ending}`], { stdio: 'inherit' })
  if (status !== 0) process.exitCode = 1
}
