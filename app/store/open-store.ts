import { openPage } from '../elements/pages/open-page.ts'
import { hold } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'

/** The plan that the store is to show first. The store takes it out of here. */
export const storePlanRequestProvider = hold<bigint | null>(null)

/** Leads to the store, and there to the plan if one is given. */
export function openSimpleStore(reach: Pick<Access, 'read' | 'notifier'>, planId?: bigint): void {
  if (planId !== undefined) reach.notifier(storePlanRequestProvider).set(planId)
  openPage('simpleStore', reach)
}
