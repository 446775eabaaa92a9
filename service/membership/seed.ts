/*
 * Creates the accounts that a new service begins with, by giving each its plan, its used traffic
 * and devices that signed in earlier. All times count back or forth from one reading of the clock.
 */
import type { Account } from '../accounts.ts'
import { day, hour } from '../clock.ts'
import { gigabyte, givePlan, type Plan, plans } from '../plans.ts'
import type { World } from '../programme.ts'

/** One account for each state that a membership can be in. */
export function seedAccounts({ accounts, clock }: World): void {
  const now = clock.now()
  // `used` is in gigabytes. A `daysLeft` of null means no end, and a negative one has passed: -3
  // ended three days ago.
  const seed = (name: string, plan: Plan, daysLeft: number | null, used: number, devices = 0) =>
    accounts.seed(name, (account) => {
      const held = givePlan(account, plan, now, daysLeft === null ? null : now + daysLeft * day)
      held.used = Math.round(used * gigabyte)
      signInElsewhere(account, devices)
    })
  const signInElsewhere = (account: Account, count: number) => {
    for (const [platform, model, os_version, ago] of otherDevices.slice(0, count)) {
      const sent = { platform, model, os_version, app_version: '1.0.0' }
      // Signs in the usual way, then sets the device's last activity back.
      accounts.sessionOf(accounts.signIn(account, sent).auth_data).device.lastActiveAt = now - ago
    }
  }
  seed('demo', plans.premium, 365, 86.4, 2)
  seed('free', plans.free, null, 0.3)
  seed('expired', plans.basic, -3, 41.7)
  seed('exhausted', plans.basic, 90, 100)
  accounts.seed('noplan')
  // `otherDevices` needs at least as many entries as this limit, or places stay free.
  seed('full', plans.basic, 90, 12.5, plans.basic.deviceLimit)
  seed('unlimited', plans.ultimate, null, 214, otherDevices.length)
}

const otherDevices = [
  ['windows', 'Office laptop', 'Windows 11', 3 * hour],
  ['android', 'Acme One', 'Android 15', 2 * day],
  ['macos', 'Studio desktop', 'macOS 15', 6 * day],
  ['linux', 'Home server', 'Debian 13', 12 * day],
  ['android', 'Acme Tab', 'Android 14', 30 * day],
] as const
