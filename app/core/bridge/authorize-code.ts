/**
 * What came of asking for the traffic of the whole device. Only "error" is a refusal; after "restart" the core must
 * start again to use what it was granted.
 */
export type AuthorizeCode = 'authorized' | 'restart' | 'error'

/** Asks for it. No machine that the app runs on so far can grant it. */
export const authorizeCore = async (): Promise<AuthorizeCode> => 'error'
