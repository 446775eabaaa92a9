/*
 * Shows the devices of the session's account, notes when the current one was last active, and
 * signs out this device or a chosen one.
 */
import { signOut } from '../accounts.ts'
import { programme, Refusal } from '../programme.ts'

/** Lists an account's devices, and signs them out. */
export const devicesProgramme = programme(({ accounts, clock }) => ({
  operations: {
    'GET user/devices': ({ session }) => accounts.summaryOf(session.account, session.device),
    'POST user/devices/heartbeat': ({ session }) => {
      session.device.lastActiveAt = clock.now()
      return { server_time: clock.now(), heartbeat_seconds: 3 }
    },
    'POST user/devices/logout': ({ session }) => {
      signOut(session.account, [session.device.id])
      return true
    },
    'POST user/devices/revoke': ({ session, data }) => {
      // Looks only among the account's own devices: an id of another account, or none, is refused
      // before anything is signed out.
      if (!session.account.devices.some(({ id }) => id === data.device_id)) {
        throw new Refusal(404, 'DEVICE_NOT_FOUND', 'This device is not signed in.')
      }
      signOut(session.account, [data.device_id])
      return true
    },
  },
}))
