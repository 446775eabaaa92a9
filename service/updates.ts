import { programme } from './programme.ts'

/** The app's own releases: there is no newer one. */
export const updatesProgramme = programme(() => ({
  operations: { 'GET client/app/checkUpdate': () => ({ release: null, force_update: false }) },
}))
