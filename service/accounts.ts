import { randomBytes, randomInt, scryptSync, timingSafeEqual } from 'node:crypto'
import { Refusal, type Session } from './programme.ts'

export interface Account {
  readonly email: string
  /** Salt and hash. */
  password: string
  /** How many devices may be signed in at once. */
  deviceLimit: number
  devices: Device[]
  plan: Plan | undefined
  /** In the address of the subscription. */
  readonly subscriptionToken: string
}

export interface Device {
  readonly id: number
  /** Sent as the session of this device. */
  readonly token: string
  readonly installationId: string
  readonly platform: string
  readonly model: string
  readonly osVersion: string
  readonly appVersion: string
  /** In seconds since the epoch. */
  lastActiveAt: number
}

export interface Plan {
  readonly id: number
  readonly name: string
  /** In bytes. */
  readonly traffic: number
  used: number
  /** In seconds since the epoch. */
  readonly expiresAt: number
}

/** What was sent of the device on which a person signs in. */
export type SentFields = Readonly<Record<string, unknown>>

/** Everybody who has an account, with the devices on which they are signed in. */
export class Accounts {
  /** In plain data, so that they can be kept. */
  readonly all: Account[]
  /** Sign-ins that only wait for a free place. */
  readonly #tickets = new Map<string, { account: Account; device: SentFields }>()

  constructor(all: Account[] = []) {
    this.all = all
  }

  create(email: string, password: string): Account {
    if (this.find(email)) {
      throw new Refusal(422, 'EMAIL_TAKEN', 'This e-mail address has an account already.')
    }
    const account: Account = {
      email,
      password: hashPassword(password),
      deviceLimit: 3,
      devices: [],
      plan: undefined,
      subscriptionToken: secret(),
    }
    this.all.push(account)
    return account
  }

  find(email: string): Account | undefined {
    return this.all.find((account) => account.email === email)
  }

  withSubscription(token: string): Account {
    const account = this.all.find(({ subscriptionToken }) => subscriptionToken === token)
    if (account) return account
    throw new Refusal(404, 'SUBSCRIPTION_UNKNOWN', 'There is no such subscription.')
  }

  sessionOf(token: string | undefined): Session {
    for (const account of this.all) {
      const device = account.devices.find((device) => device.token === token)
      if (device) return { account, device }
    }
    throw new Refusal(401, 'SESSION_INVALID', 'Your sign-in has expired.')
  }

  /** Gives the session of a device, which takes the place of its former one. */
  signIn(account: Account, sent: SentFields): object {
    const others = account.devices.filter(
      (device) => device.installationId !== sent.installation_id,
    )
    if (others.length >= account.deviceLimit) {
      const ticket = secret()
      this.#tickets.set(ticket, { account, device: sent })
      const data = { login_ticket: ticket, ...summaryOf(account) }
      throw new Refusal(409, 'DEVICE_LIMIT_EXCEEDED', 'Too many devices are signed in.', data)
    }
    const device: Device = {
      id: randomInt(2 ** 40),
      token: `Bearer ${secret()}`,
      installationId: String(sent.installation_id),
      platform: String(sent.platform),
      model: String(sent.model),
      osVersion: String(sent.os_version),
      appVersion: String(sent.app_version),
      lastActiveAt: now(),
    }
    account.devices = [...others, device]
    return {
      auth_data: device.token,
      device_id: device.id,
      device_summary: summaryOf(account, device),
    }
  }

  /** Signs devices out, and then in the one that waits with the ticket. */
  replace(ticket: string, deviceIds: readonly unknown[]): object {
    const waiting = this.#tickets.get(ticket)
    if (!waiting) throw new Refusal(410, 'TICKET_EXPIRED', 'Sign in again.')
    this.#tickets.delete(ticket)
    signOut(waiting.account, deviceIds)
    return this.signIn(waiting.account, waiting.device)
  }
}

export function signOut(account: Account, deviceIds: readonly unknown[]): void {
  account.devices = account.devices.filter(({ id }) => !deviceIds.includes(id))
}

/** The devices of an account, as the one that asks sees them. */
export function summaryOf({ devices, deviceLimit }: Account, current?: Device): object {
  return {
    limit: deviceLimit,
    used: devices.length,
    remaining: Math.max(deviceLimit - devices.length, 0),
    server_time: now(),
    heartbeat_seconds: 3,
    offline_seconds: offlineAfter,
    devices: devices.map((device) => ({
      id: device.id,
      type: device.platform === 'android' ? 'mobile' : 'desktop',
      platform: device.platform,
      model: device.model,
      os_version: device.osVersion,
      app_version: device.appVersion,
      is_current: device === current,
      status: now() - device.lastActiveAt < offlineAfter ? 'online' : 'offline',
      last_active_at: device.lastActiveAt,
    })),
  }
}

/** In seconds. */
const offlineAfter = 10

export function hashPassword(password: string, salt = secret()): string {
  return `${salt} ${scryptSync(password, salt, 32).toString('hex')}`
}

export function isPassword({ password }: Account, typed: string): boolean {
  const [salt] = password.split(' ')
  return timingSafeEqual(Buffer.from(password), Buffer.from(hashPassword(typed, salt)))
}

export const now = (): number => Math.floor(Date.now() / 1000)
export const secret = (): string => randomBytes(24).toString('hex')
