import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** The person's choice for the traffic of one domain. */
export const DomainRoute = oneOf(['direct', 'proxy'])
export type DomainRoute = ValueOf<typeof DomainRoute>
export type DomainRoutes = ReadonlyMap<string, DomainRoute>

/** The normalised domain, or null if invalid. A leading "*." means its subdomains only. */
export function normalizeRoutingDomain(text: string): string | null {
  const domain = text.trim().toLowerCase().replace(/\.$/, '')
  const name = domain.replace(/^\*\./, '')
  return name.length <= 253 && routedName.test(name) ? domain : null
}

/** Two or more labels, of which the last is not a number. */
const routedName = /^([a-z\d]([a-z\d-]{0,61}[a-z\d])?\.)+(?!\d+$)[a-z\d]([a-z\d-]{0,61}[a-z\d])?$/
