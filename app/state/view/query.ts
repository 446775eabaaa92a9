import { family, hold } from '../container/provide.ts'

/** What a person searches for in a view. */
export const queryProvider = family((_view: QueryTag) => hold('', { keepAlive: false }))

/** What the search text of a view is known by. */
export type QueryTag = 'access'
