/**
 * What came of asking for the traffic of the whole device. Only "error" is a refusal; after "restart" the core must
 * start again to use what it was granted.
 */
export type AuthorizeCode = 'authorized' | 'restart' | 'error'

/** Asks the system to route the traffic of the whole device to the core. No supported machine can so far. */
export const authorizeCore = async (): Promise<AuthorizeCode> => 'error'
