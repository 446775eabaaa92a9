/*
 * Reads configuration lines with `parseRule` and writes them back with `ruleLine`, so that each
 * case checks both directions at once. The helpers that look up targets and rule sets are tested
 * on such lines too.
 */
import { expect, test } from 'vitest'
import { lastMatchTarget, parseRule, Rule, renamedRuleSets, ruleLine, ruleSets } from './rule.ts'

// The third element is the written line where it differs from the one read: fields are trimmed, an
// unknown keyword becomes DOMAIN and empty fields are dropped.
test.each<[string, Partial<Rule>, string?]>([
  ['DOMAIN-SUFFIX,example.com,PROXY', { content: 'example.com', ruleTarget: 'PROXY' }],
  [
    'IP-CIDR,10.0.0.0/8,DIRECT,src,no-resolve',
    { content: '10.0.0.0/8', ruleTarget: 'DIRECT', src: true, noResolve: true },
  ],
  ['MATCH,Auto', { ruleTarget: 'Auto' }],
  [
    'RULE-SET,ads,REJECT,no-resolve',
    { ruleProvider: 'ads', ruleTarget: 'REJECT', noResolve: true },
  ],
  ['SUB-RULE,(NETWORK,tcp),games', { content: '(NETWORK,tcp)', subRule: 'games' }],
  [
    'AND,((DOMAIN,a.test),(NETWORK,udp)),PROXY',
    { content: '((DOMAIN,a.test),(NETWORK,udp))', ruleTarget: 'PROXY' },
  ],
  ['DOMAIN-REGEX,^a{1,2}$,PROXY', { content: '^a{1,2}$', ruleTarget: 'PROXY' }],
  [' geoip , CN ,DIRECT', { content: 'CN', ruleTarget: 'DIRECT' }, 'GEOIP,CN,DIRECT'],
  ['NONSENSE,x,PROXY', { content: 'x', ruleTarget: 'PROXY' }, 'DOMAIN,x,PROXY'],
  ['DOMAIN,,', {}, 'DOMAIN'],
  ['', { ruleTarget: 'DIRECT' }, 'DOMAIN,DIRECT'],
])('reads "%s" and writes it', (line, fields, written = line) => {
  const rule = parseRule(line, 7n)
  // The action is taken from the result itself, so only the written line below proves that it was
  // read correctly.
  expect(rule).toEqual({ ...Rule.defaults, ...fields, id: 7n, ruleAction: rule.ruleAction })
  expect(ruleLine(rule)).toBe(written)
})

test('finds the target of the last MATCH rule', () => {
  // The search starts at the end and skips "MATCH," because it has no target, so B wins over A.
  expect(lastMatchTarget(['MATCH,A', 'match, B ', 'MATCH,', 'DOMAIN,a.test,C'])).toBe('B')
  expect(lastMatchTarget(['DOMAIN,a.test,C'])).toBeNull()
})

// Only references are renamed: the last "ads" of the SUB-RULE line names a sub-rule and stays.
test.each([
  ['RULE-SET,ads,REJECT', ['ads'], 'RULE-SET,block,REJECT'],
  [
    'AND,((RULE-SET,ads),(NOT,((RULE-SET, my ads (new),no-resolve)))),DIRECT',
    ['ads', 'my ads (new)'],
    'AND,((RULE-SET,block),(NOT,((RULE-SET,my ads (new),no-resolve)))),DIRECT',
  ],
  ['SUB-RULE,(RULE-SET,ads),ads', ['ads'], 'SUB-RULE,(RULE-SET,block),ads'],
  ['DOMAIN,ads,ads', [], 'DOMAIN,ads,ads'],
])('knows and renames the rule sets of "%s"', (line, names, renamed) => {
  const rule = parseRule(line)
  expect(ruleSets(rule)).toEqual(names)
  expect(ruleLine(renamedRuleSets(rule, new Map([['ads', 'block']])))).toBe(renamed)
})
