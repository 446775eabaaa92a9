import { family, hold } from './provide.ts'
import type { QueryTag } from './tags.ts'

/** What a person searches for in a view. */
export const queryProvider = family((_view: QueryTag) => hold('', { keepAlive: false }))
