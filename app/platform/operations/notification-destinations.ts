// Where the notifications of the service can lead a person, by the names that it uses.

const clientDestinations = [
  'connection',
  'lines',
  'store',
  'notifications',
  'support',
  'devices',
  'tickets',
  'account',
] as const
/** A place in the app. */
export type PlatformNotificationClientDestination = (typeof clientDestinations)[number]

export const platformNotificationClientDestination = (
  route: string,
): PlatformNotificationClientDestination | undefined =>
  clientDestinations.find((destination) => destination === route)

const websiteDestinations = [
  'dashboard',
  'plan',
  'order',
  'traffic',
  'invite',
  'ticket',
  'knowledge',
  'profile',
  'node',
] as const
/** A page of the console, which can be opened with the person signed in. */
export type PlatformNotificationWebsiteDestination = (typeof websiteDestinations)[number]

export const platformNotificationWebsiteDestination = (
  route: string,
): PlatformNotificationWebsiteDestination | undefined =>
  websiteDestinations.find((destination) => destination === route)

/** What the notification says counts. Where it doesn't say, everybody may see the plans, and nothing else. */
export const platformWebsiteActionRequiresLogin = (
  destination: PlatformNotificationWebsiteDestination,
  requiresLogin: boolean | null,
): boolean => requiresLogin ?? destination !== 'plan'
