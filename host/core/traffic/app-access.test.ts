/*
 * Runs real curl and Node processes against a core whose only rule rejects everything, so a client
 * that gets the echoed page must have gone past the rules. A helper installs the apps, applies an
 * access choice, starts all clients at once and returns the names of those that were answered. The
 * tests vary the choice, make the owner look-up fail, and pose as another device.
 */
import { execFile } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { promisify } from 'node:util'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { AccessControlState } from '../../../device/core-protocol.ts'
import { findOnPath } from '../../../tools/programs.ts'
import { Owners } from '../../apps/owners.ts'
import { bareMachine } from '../../apps/testing/install.ts'
import { echoPage, playGuests, testCore } from '../testing/test-core.ts'

/** Two apps that are each a `curl`, one behind a wrapper, and a script. The rules refuse all that they are asked about. */
async function connect(choice: Partial<AccessControlState>) {
  const { write, install } = bareMachine()
  const curl = readFileSync(findOnPath('curl') ?? 'curl')
  const page = `http://localhost:${await echoPage()}/`
  const { core, port } = await testCore({ rules: ['MATCH,REJECT'] })
  const asks = `require('http').get({ port: ${port}, path: '${page}' }, (answer) => answer.pipe(process.stdout))`
  // Because of `exec`, the process that connects runs lib/bank, while the installed entry names
  // the wrapper. The two paths have to be linked for the app to be recognised.
  const bank = write('bank', `#!/bin/sh\nexec ${write('lib/bank', curl)} "$@"`)
  const [chat, script] = [write('chat', curl), write('script.cjs', asks)]
  install('bank', { Exec: `${bank} %U` })
  install('chat', { Exec: chat })
  install('script', { Exec: `${process.execPath} ${script}` })
  install('node', { Exec: process.execPath })
  const accessControlProps: AccessControlState = {
    enable: true,
    mode: 'rejectSelected',
    acceptList: [],
    rejectList: [],
    ...choice,
  }
  await core['vpn.prepare']({ ipv6: true, routeAddress: [], accessControlProps })
  await core['listener.start']()

  // The empty `--noproxy` overrides any exclusions in the environment. Otherwise curl might reach
  // localhost directly and seem to have been let past the rules. `-q` has to come first to keep a
  // personal curl configuration out.
  const through = (proxy: string) => ['-q', '--noproxy', '', '-x', `${proxy}:${port}`, page]
  const clients: [name: string, program: string, words: string[]][] = [
    ['bank', bank, through('http://127.0.0.1')],
    ['bank by IPv6', bank, through('http://[::ffff:127.0.0.1]')],
    ['chat', chat, through('socks5h://127.0.0.1')],
    ['no app', 'curl', through('http://127.0.0.1')],
    ['script', process.execPath, [script]],
    ['interpreter', process.execPath, ['-e', asks]],
  ]
  const run = promisify(execFile)
  // A refused client may exit with an error or print another text, so one failure must not discard
  // the other answers, and only the exact echo counts.
  const answers = await Promise.allSettled(clients.map(([, program, words]) => run(program, words)))
  const isAnswered = (at: number) =>
    answers[at]?.status === 'fulfilled' && answers[at].value.stdout === 'GET / '
  return clients.map(([name]) => name).filter((_, at) => isAnswered(at))
}

// Node run with `-e` goes direct in neither case, although the first choice doesn't reject
// "script" and the second doesn't list "node". Under `acceptSelected`, apps left off the list go
// direct, but a curl that belongs to no app doesn't.
test.for<[Partial<AccessControlState>, direct: string[]]>([
  [{ rejectList: ['bank', 'node'] }, ['bank', 'bank by IPv6']],
  [{ mode: 'acceptSelected', acceptList: ['bank'] }, ['chat', 'script']],
])('with %j only %j go past the rules', async ([choice, direct]) => {
  expect(await connect(choice)).toEqual(direct)
})

test('nobody is looked up while the control is off, and a failed look-up lets nobody out', async () => {
  const lookUp = vi.spyOn(Owners.prototype, 'programOf').mockRejectedValue(new Error('No table'))
  onTestFinished(() => lookUp.mockRestore())
  expect(await connect({ enable: false, rejectList: ['bank'] })).toEqual([])
  // This has to precede the next `connect`, which turns the control on and does cause look-ups.
  expect(lookUp).not.toHaveBeenCalled()
  expect(await connect({ rejectList: ['bank'] })).toEqual([])
})

test('another device takes the line, also where no app of this machine does', async () => {
  const { install } = bareMachine()
  install('app', { Exec: 'curl' })
  const { core, port, events } = await testCore({ rules: ['MATCH,REJECT'] })
  const choice = { enable: true, mode: 'acceptSelected', acceptList: [], rejectList: [] } as const
  await core['vpn.prepare']({ ipv6: true, routeAddress: [], accessControlProps: choice })
  await core['listener.start']()
  const page = await echoPage()
  const owners = vi.spyOn(Owners.prototype, 'programOf')
  onTestFinished(() => owners.mockRestore())
  const ask = async (host: string) => {
    const words = ['-q', '--noproxy', '', '-x', `127.0.0.1:${port}`, `http://${host}:${page}/`]
    return (await promisify(execFile)('curl', words)).stdout
  }
  expect(await ask('localhost')).toBe('GET / ')

  // Only connections accepted from here on are disguised, so the request that shows this machine's
  // app going direct has to come first.
  playGuests(port)
  await ask('site.test')
  expect(JSON.stringify(events.at(-1))).toContain('through REJECT')
  // The spy has watched both requests, and the local one accounts for the single call.
  expect(owners).toHaveBeenCalledOnce()
})
