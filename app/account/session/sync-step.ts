/** The steps of a sign-in, in order. */
const platformSyncSteps = ['session', 'signIn', 'account', 'profile', 'lines'] as const
export type PlatformSyncStep = (typeof platformSyncSteps)[number]
