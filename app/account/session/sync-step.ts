/** What is going on while a person signs in, in this order. */
const platformSyncSteps = ['session', 'signIn', 'account', 'profile', 'lines'] as const
export type PlatformSyncStep = (typeof platformSyncSteps)[number]
