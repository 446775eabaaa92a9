/** The answer to a request for a TUN device. After "restart", only a new core has the permission. */
export type AuthorizeCode = 'authorized' | 'restart' | 'error'

/**
 * Requests the permission for a TUN device, with which the core gets all traffic. No supported device grants it so far.
 */
export const authorizeCore = async (): Promise<AuthorizeCode> => 'error'
