/*
 * Parses rule lines against three small rule sets, puts their conditions in a table and asserts
 * which outbound a host ends up with. Look-ups are answered from a fixed record and noted, so a
 * test can also tell whether one took place. Single rules come first, among them those that can't
 * be judged, run too long or are refused while parsing; then an ordered list, where the earliest
 * match has to win.
 */
import { describe, expect, it } from 'vitest'
import { parseAddress } from './address.ts'
import { readRuleSet, tableOf } from './rule-set.ts'
import { RuleTable } from './rule-table.ts'
import { parseRule } from './rules.ts'

/**
 * Each set takes another path through the reader: plain names, a YAML payload of ranges, and whole
 * rules. In the first, "+." covers the name and its subdomains, "." only the subdomains, and a
 * bare name only itself.
 */
const ruleSets = new Map([
  ['names', tableOf(readRuleSet(Buffer.from('+.set.com\n.under.com\nexact.com # why')))],
  ['ranges', tableOf(readRuleSet(Buffer.from('payload:\n  - 9.9.9.0/24\n  - 2001:db8::/32')))],
  ['strange', tableOf(readRuleSet(Buffer.from('PROCESS-NAME,curl\nDOMAIN,known.com')))],
])

/** The names of the test's hosts, as a resolver knows them. */
const addresses: Record<string, string[]> = {
  'nine.com': ['2001:db9::9', '9.9.9.9'],
  'home.example': ['192.168.1.2'],
}

async function find(rules: string[], host: string, port = 443) {
  const parsed = rules.map((line) => parseRule(line, ruleSets))
  const table = new RuleTable(parsed.map(({ condition }) => condition))
  const lookedUp: string[] = []
  const address = parseAddress(host)
  const target = address ? { address, port } : { name: host, port }
  const position = await table.findResolved(target, async (name) => {
    lookedUp.push(name)
    return addresses[name] ?? []
  })
  // Positions in the table equal those in `parsed`. Without a match the position is infinity,
  // which indexes nothing and gives an undefined outbound.
  return { outbound: parsed[position]?.outbound, lookedUp }
}

describe('a rule', () => {
  it.for<[rule: string, matching: string[], others: string[]]>([
    ['DOMAIN,a.com,X', ['a.com'], ['b.a.com', 'a.com.org']],
    ['DOMAIN-SUFFIX,a.com,X', ['a.com', 'c.b.a.com'], ['ba.com']],
    ['DOMAIN-KEYWORD,shop,X', ['my-shop.com'], ['1.1.1.1']],
    ['DOMAIN-REGEX,^a{1,2}\\.com$,X', ['a.com', 'aa.com'], ['aaa.com']],
    ['IP-CIDR,10.0.0.0/8,X', ['10.1.2.3', '::ffff:10.1.2.3'], ['11.0.0.1', 'unknown.com']],
    ['IP-CIDR6,2001:db8::/33,X', ['2001:db8:1::1'], ['2001:db8:8000::1', '32.1.13.184']],
    ['IP-CIDR,9.9.9.9/32,X', ['9.9.9.9', 'nine.com'], []],
    ['IP-CIDR,9.9.9.9/32,X,no-resolve', ['9.9.9.9'], ['nine.com']],
    ['IP-CIDR,9.9.9.9/32,X,src', [], ['9.9.9.9']],
    ['DST-PORT,80/440-450,X', ['a.com'], []],
    ['DST-PORT,80,X', [], ['a.com']],
    ['NETWORK,tcp,X', ['a.com'], []],
    ['NETWORK,UDP,X', [], ['a.com']],
    ['GEOIP,LAN,X', ['192.168.0.1', 'fe80::1', 'home.example'], ['8.8.8.8']],
    ['GEOIP,CN,X', ['114.114.114.114', '240e::1'], ['8.8.8.8', '2001:4860::8888', '10.0.0.1']],
    ['GEOSITE,private,X', ['localhost', 'printer.local', 'nas'], ['a.com', '::1']],
    ['RULE-SET,names,X', ['a.set.com', 'set.com', 'exact.com', 'a.under.com'], ['under.com']],
    ['RULE-SET,ranges,X', ['9.9.9.1', 'nine.com', '2001:db8::1'], ['a.com']],
    ['RULE-SET,ranges,X,no-resolve', ['9.9.9.1'], ['nine.com']],
    ['AND,((DOMAIN-SUFFIX,a.com),(DST-PORT,443)),X', ['b.a.com'], ['b.com']],
    ['AND,((DOMAIN-SUFFIX,a.com),(NOT,((DOMAIN,b.a.com)))),X', ['a.com'], ['b.a.com']],
    ['OR,((DOMAIN,a.com),(IP-CIDR,9.9.9.9/32)),X', ['a.com', 'nine.com'], ['b.com']],
    ['MATCH,X', ['a.com', '::1'], []],
  ])('%s', async ([rule, matching, others]) => {
    for (const host of matching) expect((await find([rule], host)).outbound, host).toBe('X')
    for (const host of others) expect((await find([rule], host)).outbound, host).toBe(undefined)
  })

  it('that can’t be judged doesn’t match, nor does its opposite', async () => {
    const conditions = [
      'PROCESS-NAME,curl',
      'GEOIP,telegram',
      'RULE-SET,strange',
      'IP-CIDR,1.1.1.1/32',
    ]
    // unknown.com resolves to nothing, so even the range stays undecided, and NOT must keep an
    // undefined verdict instead of turning it into a match.
    for (const condition of conditions)
      for (const rule of [`${condition},X`, `NOT,((${condition})),X`])
        expect((await find([rule], 'unknown.com')).outbound, rule).toBe(undefined)
  })

  it('that would take for ever lets nothing pass', async () => {
    // The nested repetition backtracks exponentially on 50 letters that ".com" keeps from
    // matching. The time limit throws, so the search ends before MATCH could let the host through.
    const slow = find(['DOMAIN-REGEX,^(a+)+$,X', 'MATCH,Y'], `${'a'.repeat(50)}.com`)
    await expect(slow).rejects.toThrow('timed out')
  })

  it('is refused when it makes no sense', () => {
    const wrong = [
      'UNKNOWN,a,X',
      'IP-CIDR,a.com,X',
      'RULE-SET,missing,X',
      'DOMAIN-REGEX,(,X',
      'AND,((DOMAIN,a.com),X',
      'NOT,((DOMAIN,a),(DOMAIN,b)),X',
      'DOMAIN',
    ]
    // The parser's own messages end with a full stop, which tells a deliberate refusal from a
    // stray error.
    for (const line of wrong) expect(() => parseRule(line, ruleSets), line).toThrow(/[.]$/)
  })
})

describe('of many rules', () => {
  const rules = [
    'DOMAIN-SUFFIX,sub.a.com,First',
    'DOMAIN-KEYWORD,a.com,Second',
    'DOMAIN,www.a.com,Never',
    'IP-CIDR,9.0.0.0/8,Third',
    'DOMAIN,nine.com,Fourth',
    'IP-CIDR,9.9.9.9/32,Never',
    'MATCH,Last',
  ]

  it.for([
    ['x.sub.a.com', 'First'],
    ['www.a.com', 'Second'],
    ['9.9.9.9', 'Third'],
    ['nine.com', 'Third'],
    ['b.com', 'Last'],
  ])('the first that matches %s wins', async ([host = '', outbound]) => {
    expect((await find(rules, host)).outbound).toBe(outbound)
  })

  it('none looks a name up that an earlier one has decided', async () => {
    expect((await find(rules, 'www.a.com')).lookedUp).toEqual([])
    expect((await find(rules, 'nine.com')).lookedUp).toEqual(['nine.com'])
  })
})
