import type { DomainRoute } from '../rules/domain-route.ts'
import { lastMatchTarget } from '../rules/rule.ts'

/** Stand in for the rules of a profile that has none: only what is near goes without a line. */
export const defaultRules: readonly string[] = [
  'GEOSITE,private,DIRECT',
  'GEOIP,LAN,DIRECT,no-resolve',
  'GEOSITE,cn,DIRECT',
  'GEOIP,CN,DIRECT',
]

/** The rules up to the one that takes everything: nothing behind that one is ever reached. */
export function rulesBeforeMatch(rules: readonly string[]): readonly string[] {
  const end = rules.findIndex((rule) => /^\s*MATCH\s*,/i.test(rule))
  return end < 0 ? rules : rules.slice(0, end)
}

/** Where the first rule that takes everything leads, if there is one. */
export const matchTargetOf = (rules: readonly string[]): string | null =>
  lastMatchTarget(rules.slice(0, rulesBeforeMatch(rules).length + 1))

/** The rules for the domains that the person gave a way of their own. The longer domain comes first: it says more. */
export function routeRules(
  routes: ReadonlyMap<string, DomainRoute>,
  lineGroup: string,
): readonly string[] {
  return Array.from(routes, ([domain, route]) => {
    const name = domain.replace(/^\*\./, '')
    return { name, onlySubdomains: name !== domain, route }
  })
    .sort(
      (one, other) =>
        other.name.length - one.name.length ||
        Number(other.onlySubdomains) - Number(one.onlySubdomains),
    )
    .map(({ name, onlySubdomains, route }) => {
      const condition = onlySubdomains
        ? `DOMAIN-REGEX,\\.${name.replaceAll('.', '\\.')}$`
        : `DOMAIN-SUFFIX,${name}`
      return `${condition},${route === 'direct' ? 'DIRECT' : lineGroup}`
    })
}
