// The destinations of the service's notifications, by their names in the API.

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
/** A destination in the app. */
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
/** A page of the web console. */
export type PlatformNotificationWebsiteDestination = (typeof websiteDestinations)[number]

export const platformNotificationWebsiteDestination = (
  route: string,
): PlatformNotificationWebsiteDestination | undefined =>
  websiteDestinations.find((destination) => destination === route)

/** Uses the notification's own flag. Without one, every page but the plans requires a sign-in. */
export const platformWebsiteActionRequiresLogin = (
  destination: PlatformNotificationWebsiteDestination,
  requiresLogin: boolean | null,
): boolean => requiresLogin ?? destination !== 'plan'
