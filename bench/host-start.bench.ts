// From the start of the process until the host answers, beside a bare Node server.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const rounds = 15
const folder = mkdtempSync(join(tmpdir(), 'torvane-bench-'))
const bareServer = `require('node:http').createServer((_, response) => response.end())
  .listen(0, '127.0.0.1', function () { console.log('http://127.0.0.1:' + this.address().port) })`

/** In milliseconds. Each prints its address when it listens. */
async function timeToAnswer(...args: string[]): Promise<number> {
  const start = performance.now()
  const server = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] })
  const [line] = await once(server.stdout, 'data')
  await fetch(String(line).match(/http:\S+/)?.[0] ?? '')
  const time = performance.now() - start
  server.kill()
  await once(server, 'exit')
  return time
}

const bare: number[] = []
const host: number[] = []
for (let round = 0; round < rounds; round++) {
  bare.push(await timeToAnswer('-e', bareServer))
  host.push(await timeToAnswer('host/main.ts', '--no-open', '--data', folder))
}
rmSync(folder, { recursive: true })

const median = (times: number[]) => times.sort((a, b) => a - b)[rounds >> 1] as number
console.table({
  'bare server': { ms: Math.round(median(bare)) },
  host: { ms: Math.round(median(host)) },
  'host takes longer by': { ms: Math.round(median(host) - median(bare)) },
})
