/*
 * Tests the way of a configuration from text to use: validating, describing and decrypting a
 * profile, laying the app's part over it, and loading the proxies and rules that its providers
 * bring. Most tests drive a core through its commands, with local servers as the outside sources
 * and a second core as the proxy that lines lead to. Loading goes on after the setup has returned,
 * so tests that need a provider's content wait for its `loaded` event first.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { armor, Encrypter, generateX25519Identity, identityToRecipient } from 'age-encryption'
import { describe, expect, it, vi } from 'vitest'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { temporaryFolder } from '../../testing/test-device.ts'
import { testServer } from '../../testing/test-server.ts'
import { createCore } from '../core.ts'
import { echoPage, fetchThrough, testCore } from '../testing/test-core.ts'
import { layOver } from './configuration.ts'

/**
 * The core gets only the path, so `validate` writes the text there first. The file stays, and a
 * later command with the same path reads the text that was validated last.
 */
function coreWithFile() {
  const home = temporaryFolder()
  const path = join(home, 'profile.yaml')
  const core = createCore(home, () => {})
  const validate = (text: string) => {
    writeFileSync(path, text)
    return core['config.validate']({ path })
  }
  return { core, path, validate }
}

describe('a profile', () => {
  // Each document stands beside a part of the expected message. The empty text and the JSON object
  // parse well but have none of the keys that make a profile, while the HTML is a plain YAML
  // string and fails earlier, as a section without options.
  it.for([
    ['proxies: [{name: A, type: ss, server: a.com, port: "443"}]', ''],
    ['proxies:\n  - &a {name: A, type: vless}\n  - {<<: *a, name: B}', ''],
    ['', 'no profile'],
    ['{"message": "Your plan has ended"}', 'no profile'],
    ['<html></html>', 'no options'],
    ['proxies: [{name: A, type: http, server: a.com}]', '"port" is missing'],
    ['proxies: [{name: A, type: ss}, {name: A, type: ss}]', 'two proxies or groups named "A"'],
    ['proxy-groups: [{name: G, type: select, proxies: [Gone]}]', 'names "Gone"'],
    ['proxy-groups: [{name: G, type: select, proxies: [G]}]', 'contains itself'],
    ['proxy-groups: [{name: G, type: select, use: [Gone]}]', 'no provider'],
    ['rules: ["MATCH,Gone"]', 'names "Gone"'],
    ['rules: ["STRANGE,a,DIRECT"]', 'no rule type "STRANGE"'],
    [
      'rules: []\nrule-providers: {r: {type: file, behavior: domain, path: ../../../x}}',
      'not its own',
    ],
    ['proxy-providers: {p: {type: http, url: "http://a", path: /etc/x}}', 'not its own'],
  ])('%s', async ([text = '', problem = '']) => {
    const answer = await coreWithFile().validate(text)
    // Every string contains the empty one, so a valid document needs the exact comparison.
    if (problem) expect(answer).toContain(problem)
    else expect(answer).toBe('')
  })

  it('that can’t be read shows nothing of its content', async () => {
    // The unclosed bracket makes the parser fail. Its message quotes the text from the second line
    // on, and only the first line may be passed on.
    const answer = await coreWithFile().validate('proxies:\n  - password: hidden\n bad: [')
    expect(answer).toMatch(/can’t be read.*line \d/)
    expect(answer).not.toContain('hidden')
  })

  it('gives the app what it builds on', async () => {
    const { core, path, validate } = coreWithFile()
    const group = { name: 'Lines', type: 'select', proxies: ['DIRECT'] }
    // `First` stands before `Lines`, so the expected fallback target shows that the group named by
    // MATCH wins over the order of the groups.
    const config = { 'proxy-groups': [{ ...group, name: 'First' }, group], dns: { enable: true } }
    const rules = ['DOMAIN,a.com,DIRECT', 'MATCH,Lines']
    await validate(JSON.stringify({ ...config, rules }))
    expect(await core['profile.base']({ path })).toEqual({
      config,
      digest: expect.stringMatching(/^[0-9a-f]{64}$/),
      'match-rules': ['MATCH,Lines'],
      'fallback-target': 'Lines',
      'proxy-count': 0,
      'group-count': 2,
      'rule-count': 2,
    })
    // Without rules no MATCH names a target, and the groups are searched for one that holds a
    // line. `Lines` has only DIRECT and is passed over, although it comes first.
    const proxies = [{ name: 'Line', type: 'vless' }]
    const groups = [group, { ...group, name: 'With a line', proxies: ['DIRECT', 'Line'] }]
    await validate(JSON.stringify({ proxies, 'proxy-groups': groups }))
    expect(await core['profile.base']({ path })).toMatchObject({ 'fallback-target': 'With a line' })
  })

  it('is decrypted with its key only', async () => {
    const { core, path } = coreWithFile()
    const [key, otherKey] = [await generateX25519Identity(), await generateX25519Identity()]
    const encrypter = new Encrypter()
    encrypter.addRecipient(await identityToRecipient(key))
    writeFileSync(path, armor.encode(await encrypter.encrypt('proxies: []')))
    // The line break after the key stands for one that came along with pasted or stored text; it
    // must not spoil the key.
    expect(await core['config.decrypt']({ path, 'secret-key': `${key}\n` })).toBe('proxies: []')
    // A well-formed key of someone else and a text that is no key at all have to fail with the
    // same code.
    for (const wrong of [otherKey, 'no key'])
      await expect(core['config.decrypt']({ path, 'secret-key': wrong })).rejects.toMatchObject({
        code: 'config_rejected',
      })
  })
})

describe('the app’s part over a profile', () => {
  const app = ['DOMAIN,app.com,X']
  const defaults = ['GEOIP,LAN,DIRECT']
  it.for<[what: string, overlay: string[], profile: string[], rules: string[]]>([
    ['comes first', app, ['DOMAIN,a.com,Y', 'MATCH,Y'], [...app, 'DOMAIN,a.com,Y', 'MATCH,Y']],
    [
      'replaces MATCH',
      [...app, 'MATCH,X'],
      ['DOMAIN,a.com,Y', 'MATCH,Y'],
      [...app, 'DOMAIN,a.com,Y', 'MATCH,X'],
    ],
    [
      'revives no rule behind a MATCH',
      [],
      ['DOMAIN,a.com,Y', 'MATCH,Y', 'MATCH,Z'],
      ['DOMAIN,a.com,Y', 'MATCH,Y'],
    ],
    ['brings rules to one that has none', app, ['MATCH,Y'], [...app, ...defaults, 'MATCH,Y']],
    [
      'adds a MATCH to one that has none',
      [],
      ['DOMAIN,a.com,Y'],
      ['DOMAIN,a.com,Y', 'MATCH,Fallback'],
    ],
  ])('%s', ([, overlay, profile, rules]) => {
    const laid = layOver(
      { rules: profile, 'mixed-port': 1, proxies: [] },
      { rules: overlay, 'mixed-port': 2 },
      defaults,
      'Fallback',
    )
    // The port is 2 because a key of the overlay replaces the profile's, while `proxies` stays
    // since the overlay has none. Only the rules are merged.
    expect(laid).toEqual({ rules, 'mixed-port': 2, proxies: [] })
  })
})

describe('a provider', () => {
  it('brings proxies and rules, from outside or from a file', async () => {
    const page = await echoPage()
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const line = { type: 'http', server: '127.0.0.1', port: relay.port }
    // The server reads this variable at each request, so assigning a new list later changes what
    // the next download brings.
    let lines = [
      { name: 'One', ...line },
      { name: 'Other', ...line },
    ]
    const source = await testServer((_, response) =>
      response.end(JSON.stringify({ proxies: lines })),
    )
    // The core starts without providers because the path of the rule file depends on its home
    // folder. The file has to be there before `setUp` names it.
    const { core, home, port, events, setUp } = await testCore()
    mkdirSync(join(home, 'providers', 'rules'), { recursive: true })
    const names = join(home, 'providers', 'rules', 'names')
    writeFileSync(names, 'localhost')
    const url = `http://127.0.0.1:${source}/`
    const override = { 'additional-prefix': 'My ' }
    await setUp({
      'proxy-providers': { lines: { type: 'http', url, 'exclude-filter': '(?i)other', override } },
      'proxy-groups': [{ name: 'Lines', type: 'select', use: ['lines'] }],
      'rule-providers': {
        names: { type: 'file', behavior: 'domain', path: names },
        inline: { type: 'inline', behavior: 'ipcidr', payload: ['127.0.0.0/8'] },
      },
      rules: ['RULE-SET,names,Lines', 'RULE-SET,inline,DIRECT'],
    })
    const members = async () => (await core['proxy.list']()).proxies['Lines']?.all
    // The group lets nothing through while its provider isn't loaded.
    expect(await members()).toEqual(['COMPATIBLE'])
    await vi.waitFor(
      () => expect(events).toContainEqual({ type: 'loaded', data: 'lines' }),
      waitTimeoutMs,
    )
    expect(await members()).toEqual(['My One'])
    const ask = (host: string) =>
      fetchThrough({ protocol: 'http', port }, `http://${host}:${page}/`)
    expect(await Promise.all(['localhost', '127.0.0.1'].map(ask))).toEqual(['GET / ', 'GET / '])

    lines = [{ name: 'New', ...line }]
    // The members are compared right after this call, without waiting for an event, so the update
    // must not resolve before the new list is in place.
    await core['provider.update']({ name: 'lines' })
    expect(await members()).toEqual(['My New'])
    expect((await core['provider.list']()).map(({ name, count }) => [name, count])).toEqual([
      ['names', 1],
      ['inline', 1],
      ['lines', 1],
    ])
  })
})

it('looks up no name for rules that need no address', async () => {
  const { port, events } = await testCore({
    'rule-providers': {
      list: { type: 'inline', behavior: 'classical', payload: ['DOMAIN,a.com', 'DST-PORT,1'] },
    },
    rules: ['RULE-SET,list,DIRECT', 'MATCH,REJECT'],
  })
  // `b.test` on port 80 matches neither entry of the list and ends at the REJECT. Both entries can
  // be decided from the name and the port alone.
  expect(await fetchThrough({ protocol: 'http', port }, 'http://b.test/')).toBe('refused 403')
  expect(events.map(({ type }) => type)).not.toContain('dns')
})

describe('while a provider is missing', () => {
  it('its proxies can be fetched although everything else waits for them', async () => {
    const source = await testServer((_, response) =>
      response.end(JSON.stringify({ proxies: [{ name: 'One', type: 'vless' }] })),
    )
    // The sole rule leads to the group that is still empty. A download that followed the rules
    // would wait for the very proxies it is to bring.
    const { events } = await testCore({
      'proxy-providers': { lines: { type: 'http', url: `http://127.0.0.1:${source}/` } },
      'proxy-groups': [{ name: 'Lines', type: 'select', use: ['lines'] }],
      rules: ['MATCH,Lines'],
    })
    await vi.waitFor(
      () => expect(events).toContainEqual({ type: 'loaded', data: 'lines' }),
      waitTimeoutMs,
    )
  })

  it('nothing leaves directly that may have needed a line', async () => {
    const page = await echoPage()
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const gone = { type: 'file', path: 'gone' }
    const { core, port } = await testCore({
      proxies: [{ name: 'Line', type: 'http', server: '127.0.0.1', port: relay.port }],
      'proxy-providers': { lines: gone },
      'proxy-groups': [{ name: 'Chosen', type: 'select', proxies: ['DIRECT'], use: ['lines'] }],
      'rule-providers': { list: { ...gone, behavior: 'domain' } },
      rules: ['DOMAIN,localhost,Chosen', 'RULE-SET,list,Line', 'MATCH,DIRECT'],
    })
    // The selected proxy isn't among the known members and may belong to the missing provider. The
    // group must then refuse and not fall back to DIRECT, its one known member.
    await core['config.setup']({ 'selected-map': { Chosen: 'One of them' } })
    const ask = (host: string) =>
      fetchThrough({ protocol: 'http', port }, `http://${host}:${page}/`)
    expect(await ask('localhost')).toBe('refused 403')
    expect(await ask('127.0.0.1')).toBe('GET / ')
    // The last rule would have fetched the page too, so the answer alone proves nothing. The
    // request seen by the relay shows that the unloaded rule set was taken as a possible match and
    // its line was used.
    expect(relay.events.map(({ type }) => type)).toContain('request')
  })
})

describe('a rule set', () => {
  // Serves the content from a local server and compiles it with the listener stopped, so compiling
  // can't depend on a running one.
  const compile = async (content: string | Buffer, status = 200) => {
    const { core, home } = await testCore()
    const source = await testServer((_, response) => response.writeHead(status).end(content))
    await core['listener.stop']()
    const answer = await core['ruleSet.compile']({
      name: 'set',
      url: `http://127.0.0.1:${source}/`,
    })
    return { core, answer, file: join(home, 'providers', 'rules', 'set') }
  }

  // The command is told neither behavior nor format; both are worked out from the content.
  it.for([
    ['+.a.com\nb.com # a comment\n', 'domain', 'text'],
    ['payload:\n  - "10.0.0.0/8"\n  - ::1/128\n', 'ipcidr', 'yaml'],
    ['# a comment\nDOMAIN,a.com\nIP-CIDR,10.0.0.0/8,no-resolve', 'classical', 'text'],
  ])('%s', async ([content = '', behavior, format]) => {
    const { core, answer, file } = await compile(content)
    expect(answer).toEqual({ behavior, format })
    // The download is kept unchanged, comments included, beside the compiled file that domain and
    // address lists get.
    expect(readFileSync(file, 'utf8')).toBe(content)
    expect(existsSync(`${file}.mrs`)).toBe(behavior !== 'classical')
    // The compiled file can be named as a rule set itself, and has to report the behavior of its
    // source.
    if (behavior !== 'classical')
      expect(await core['ruleSet.compile']({ name: 'set.mrs', url: '' })).toEqual({
        behavior,
        format: 'mrs',
      })
  })

  it.for<[content: string | Buffer, code: string, status?: number]>([
    ['# nothing', 'rule_set_empty'],
    ['a.com\n10.0.0.0/8', 'rule_set_mixed'],
    ['payload:\n  - "a.com', 'rule_set_invalid'],
    [Buffer.from([0x28, 0xb5, 0x2f, 0xfd]), 'rule_set_invalid'],
    [Buffer.from([0x1f, 0x8b, 0x08]), 'rule_set_invalid'],
    ['gone', 'request_bad_response', 404],
  ])('that can’t be used: %s', async ([content, code, status]) => {
    await expect(compile(content, status)).rejects.toMatchObject({ code })
  })

  it('that unpacks to millions of lines is refused', async () => {
    // Two million repeats of two characters unpack to about 4 MB, yet pack into very little, so
    // the size of the download gives no warning.
    const bomb = gzipSync(`# torvane rule set: domain${'\na'.repeat(2_000_000)}`)
    await expect(compile(bomb)).rejects.toMatchObject({ code: 'rule_set_invalid' })
  })
})
