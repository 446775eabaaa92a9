import { hold } from '../container/provide.ts'

// What the app has learned of the machine it runs on.

/** The Android SDK level; 0 where there is none. The version of the app is in `packageInfoProvider`. */
export const versionProvider = hold(0)

/** Whether it is a television, where a person has a remote control only. */
export const isTelevisionProvider = hold(false)

/** The address in the local network; null until it is known. */
export const localIpProvider = hold<string | null>(null)
