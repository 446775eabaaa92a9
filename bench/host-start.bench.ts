// From the command behind `npm start` until the host answers, beside a bare Node server. COMPARE may name another
// checkout, with its packages installed, whose time is then the aim.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join, resolve } from 'node:path'
import { createInterface } from 'node:readline'
import { scratchFolder } from '../tools/scratch-folder.ts'
import { median } from './measuring/figures.ts'

const rounds = 11
await using cleanUp = new AsyncDisposableStack()
const folder = scratchFolder(cleanUp)
const bareServer = `require('node:http').createServer((_, response) => response.end())
  .listen(0, '127.0.0.1', function () { console.log('http://127.0.0.1:' + this.address().port) })`
const { COMPARE } = process.env
const checkouts = COMPARE ? ['.', COMPARE] : ['.']

const bare: number[] = []
const times = checkouts.map(() => ({ first: [] as number[], later: [] as number[] }))
for (let round = 0; round < rounds; round++) {
  bare.push(await timeToAnswer(process.execPath, ['-e', bareServer]))
  for (const [index, checkout] of checkouts.entries()) {
    const node = resolve(checkout, 'node_modules/.bin/node')
    const data = join(folder, `${index}-${round}`)
    const command = [join(checkout, 'tools/run.mjs'), 'start', '--no-open', '--data', data]
    times[index]!.first.push(await timeToAnswer(node, command))
    times[index]!.later.push(await timeToAnswer(node, command))
  }
}

const figuresOf = (start: 'first' | 'later') => {
  const [ours, theirs] = times.map((all) => Math.round(median(all[start]) - median(bare)))
  const aim = theirs !== undefined && { 'aim, at most': theirs }
  return { 'bare, ms': Math.round(median(bare)), 'longer by': ours, ...aim }
}
console.table({ 'first start': figuresOf('first'), 'later start': figuresOf('later') })
if (!COMPARE) console.log('The aim is to be no slower than before: see COMPARE in this benchmark.')

/** Starts a server that prints its address when it listens, and returns the milliseconds until it answers. */
async function timeToAnswer(node: string, args: string[]): Promise<number> {
  const start = performance.now()
  const server = spawn(node, args, { stdio: ['ignore', 'pipe', 'inherit'] })
  const ended = once(server, 'exit')
  for await (const line of createInterface(server.stdout)) {
    const [address] = /http:\S+/.exec(line) ?? []
    if (!address) continue
    await fetch(address)
    const time = performance.now() - start
    server.kill()
    await ended
    return time
  }
  throw new Error(`No address came of: ${args.join(' ')}`)
}
