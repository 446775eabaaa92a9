import type { Programme } from './programme.ts'

/** What the service tells everybody. */
export const publicProgramme: Programme = {
  'GET guest/comm/config': () => ({ is_email_verify: 1 }),
  'GET client/app/checkUpdate': () => ({ release: null, force_update: false }),
}
