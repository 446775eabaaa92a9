/**
 * Tells the platform from the browser's user agent, and which platforms count as desktops.
 */
export type TargetPlatform = 'android' | 'ios' | 'macos' | 'windows' | 'linux'

/** The platform whose fonts and sizes the kit follows. */
export function targetPlatform(): TargetPlatform {
  const { userAgent } = navigator
  if (/android/i.test(userAgent)) return 'android'
  if (/iphone|ipad|ipod/i.test(userAgent)) return 'ios'
  if (/macintosh/i.test(userAgent)) return 'macos'
  if (/windows/i.test(userAgent)) return 'windows'
  // Also the answer for a user agent that matches none of the patterns.
  return 'linux'
}

export function isDesktop(platform: TargetPlatform): boolean {
  return platform === 'macos' || platform === 'windows' || platform === 'linux'
}
