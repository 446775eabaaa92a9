import { family, hold } from '../container/provide.ts'

/** The search text of a view. */
export const queryProvider = family((_view: QueryTag) => hold('', { keepAlive: false }))

/** The views that have a search. */
export type QueryTag = 'access'
