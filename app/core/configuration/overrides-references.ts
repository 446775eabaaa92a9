/*
 * Finds and renames the references to rule sets in the DNS and sniffer overrides. Both exported
 * functions go through renameRuleSets, which hands each name it finds to a callback and builds new
 * overrides from the answers. Collecting uses a callback that notes the name and returns it
 * unchanged, on overrides reduced to the chosen keys; renaming covers these sections whether their
 * keys are chosen or not.
 */
import { sameContent } from '../../common/records/same-content.ts'
import { Dns } from '../../settings/dns.ts'
import { chosenKeys, type ProfileOverrides } from '../../settings/profile-overrides.ts'
import { Sniffer } from '../../settings/sniffer.ts'
import { parseRule, renamedRuleSets, ruleLine, ruleSets } from '../rules/rule.ts'

/** The names of the rule sets that the overrides refer to. */
export function ruleSetsOfOverrides(overrides: ProfileOverrides): Set<string> {
  const { dns, dnsOverrideKeys, sniffer, snifferOverrideKeys } = overrides
  const names = new Set<string>()
  const chosenDns = Dns.fromJson(chosenKeys(Dns.toJson(dns), dnsOverrideKeys))
  // The filter mode is kept even if its key is not chosen, since it decides whether the entries of
  // fakeIpFilter are read as rules or as matchers.
  const chosen = {
    ...overrides,
    dns: { ...chosenDns, fakeIpFilterMode: dns.fakeIpFilterMode },
    sniffer: Sniffer.fromJson(chosenKeys(Sniffer.toJson(sniffer), snifferOverrideKeys)),
  }
  renameRuleSets(chosen, (name) => {
    names.add(name)
    return name
  })
  return names
}

/** The overrides with renamed references to rule sets, by a map from old to new names. */
export const renamedRuleSetsOfOverrides = (
  overrides: ProfileOverrides,
  names: ReadonlyMap<string, string>,
): ProfileOverrides => renameRuleSets(overrides, (name) => names.get(name) ?? name)

function renameRuleSets(
  overrides: ProfileOverrides,
  rename: (name: string) => string,
): ProfileOverrides {
  const { dns, sniffer } = overrides
  // Only the names are replaced, so prefix, commas and spaces stay: with "ads" renamed to "no
  // ads", "rule-set:ads, cn" becomes "rule-set:no ads, cn". A matcher without the prefix, such as
  // "+.ads", is a domain and stays as it is.
  const inMatcher = (matcher: string) =>
    /^rule-set:/i.test(matcher) ? matcher.replace(ruleSetNames, rename) : matcher
  const inMatchers = (matchers: readonly string[] | null) => matchers && matchers.map(inMatcher)
  const inPolicy = (policy: Dns['nameserverPolicy']) =>
    policy && new Map(Array.from(policy, ([matcher, servers]) => [inMatcher(matcher), servers]))
  const inRule = (line: string) => {
    const rule = parseRule(line, 0n)
    const names = new Map(ruleSets(rule).map((name) => [name, rename(name)]))
    const renamed = renamedRuleSets(rule, names)
    // A rule whose names stay the same keeps its original text instead of being written anew.
    return sameContent(rule, renamed) ? line : ruleLine(renamed)
  }
  return {
    ...overrides,
    dns: {
      ...dns,
      nameserverPolicy: inPolicy(dns.nameserverPolicy),
      proxyServerNameserverPolicy: inPolicy(dns.proxyServerNameserverPolicy),
      fakeIpFilter:
        dns.fakeIpFilterMode === 'rule'
          ? dns.fakeIpFilter && dns.fakeIpFilter.map(inRule)
          : inMatchers(dns.fakeIpFilter),
    },
    sniffer: {
      ...sniffer,
      forceDomain: inMatchers(sniffer.forceDomain),
      skipDomain: inMatchers(sniffer.skipDomain),
      skipSrcAddress: inMatchers(sniffer.skipSrcAddress),
      skipDstAddress: inMatchers(sniffer.skipDstAddress),
    },
  }
}

/** The names in "rule-set:first, second". */
const ruleSetNames = /(?<=[:,]\s*)[^\s,][^,]*(?<!\s)/g
