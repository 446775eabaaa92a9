/*
 * Lets a signed-in account see its devices, mark the current one as active, and sign out either
 * that one or another by its id, both through `signOut`.
 */
import { now, signOut, summaryOf } from './accounts.ts'
import { type Programme } from './programme.ts'

/** Where an account is signed in. */
export const devicesProgramme: Programme = {
  'GET user/devices': ({ session }) => summaryOf(session.account, session.device),
  'POST user/devices/heartbeat': ({ session }) => {
    session.device.lastActiveAt = now()
    return { server_time: now(), heartbeat_seconds: 3 }
  },
  'POST user/devices/logout': ({ session }) => {
    signOut(session.account, [session.device.id])
    return true
  },
  'POST user/devices/revoke': ({ session, data }) => {
    signOut(session.account, [data.device_id])
    return true
  },
}
