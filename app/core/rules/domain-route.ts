import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** Where the traffic of a domain goes that the person gave a way of its own. */
export const DomainRoute = oneOf(['direct', 'proxy'])
export type DomainRoute = ValueOf<typeof DomainRoute>

/** The one form in which a routed domain is kept; "*." before it means its subdomains only. Nothing for other texts. */
export function normalizeRoutingDomain(text: string): string | null {
  const domain = text.trim().toLowerCase().replace(/\.$/, '')
  const name = domain.replace(/^\*\./, '')
  return name.length <= 253 && routedName.test(name) ? domain : null
}

/** Two labels or more, of which the last one isn't a number. */
const routedName = /^([a-z\d]([a-z\d-]{0,61}[a-z\d])?\.)+(?!\d+$)[a-z\d]([a-z\d-]{0,61}[a-z\d])?$/
