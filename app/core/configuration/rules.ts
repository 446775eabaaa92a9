import type { DomainRoutes } from '../rules/domain-route.ts'
import { lastMatchTarget } from '../rules/rule.ts'

/** The rules for a profile without any: local addresses connect directly, everything else takes a line. */
export const defaultRules: readonly string[] = [
  'GEOSITE,private,DIRECT',
  'GEOIP,LAN,DIRECT,no-resolve',
  'GEOSITE,cn,DIRECT',
  'GEOIP,CN,DIRECT',
]

/** The rules before the first MATCH rule. Those after it would never apply. */
export function rulesBeforeMatch(rules: readonly string[]): readonly string[] {
  const end = rules.findIndex((rule) => /^\s*MATCH\s*,/i.test(rule))
  return end < 0 ? rules : rules.slice(0, end)
}

/** The target of the first MATCH rule; null without one. */
export const matchTargetOf = (rules: readonly string[]): string | null =>
  lastMatchTarget(rules.slice(0, rulesBeforeMatch(rules).length + 1))

/** The rules for the person's domain routes. Longer domains come first, since they are more specific. */
export function routeRules(routes: DomainRoutes, lineGroup: string): readonly string[] {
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
