import { family, hold } from '../container/provide.ts'
import type { QueryTag } from '../tags.ts'

/** What a person searches for in a view. */
export const queryProvider = family((_view: QueryTag) => hold('', { keepAlive: false }))
