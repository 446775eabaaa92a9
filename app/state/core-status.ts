import { hold } from './container/provide.ts'

export type CoreStatus = 'connecting' | 'connected' | 'disconnected'

/** Whether the app reaches the proxy core. */
export const coreStatusProvider = hold<CoreStatus>('connecting')
