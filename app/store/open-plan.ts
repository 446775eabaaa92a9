import { derive } from '../state/container/provide.ts'

/** Leads to where a person can buy a plan; null while there is no such place. */
export const openPlanProvider = derive((): ((planId: bigint) => void) | null => null)
