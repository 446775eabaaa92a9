import { randomBytes, randomInt, scryptSync, timingSafeEqual } from 'node:crypto'
import { type Clock, minute } from './clock.ts'
import type { HeldPlan } from './plans.ts'
import { Refusal, type SentFields, type Session, textOf, wrongField } from './programme.ts'

export interface Account {
  /** In lower case. Other programmes store what they know of an account under this key. */
  readonly email: string
  /** Salt and hash. */
  password: string
  /** How many devices may be signed in at once; null for any number. */
  deviceLimit: number | null
  devices: Device[]
  plan: HeldPlan | undefined
  /** The token in the address of the account's subscription. */
  readonly subscriptionToken: string
}

export interface Device {
  readonly id: number
  /** The session token, which the device sends with every request. */
  readonly token: string
  readonly installationId: string
  readonly platform: string
  readonly model: string
  readonly osVersion: string
  readonly appVersion: string
  /** In seconds since the epoch. */
  lastActiveAt: number
}

/** Everybody who has an account, with the devices on which they are signed in. */
export class Accounts {
  /** Plain data, so that `StateFile` can store it. */
  readonly all: Account[]
  readonly #clock: Clock
  /** Sign-ins that were refused by the device limit, by their ticket. */
  readonly #tickets = new Map<string, { account: Account; device: SentFields; until: number }>()

  constructor(all: Account[], clock: Clock) {
    this.all = all
    this.#clock = clock
  }

  /** Adds an account without a plan. Unlike a registration, this doesn't notify the programmes. */
  create(email: string, password: string): Account {
    return this.#add(email, hashPassword(password))
  }

  /** Makes an account that everybody may use, such as "demo", unless it is there from an earlier start. */
  seed(name: string, fill: (account: Account) => void = () => {}): void {
    if (this.find(seedEmail(name))) return
    fill(this.#add(seedEmail(name), seedHash))
  }

  #add(email: string, password: string): Account {
    if (this.find(email)) {
      throw wrongField('email', 'EMAIL_TAKEN', 'This e-mail address has an account already.')
    }
    const account: Account = {
      email: plainEmail(email),
      password,
      deviceLimit: 3,
      devices: [],
      plan: undefined,
      subscriptionToken: secret(),
    }
    this.all.push(account)
    return account
  }

  find(email: unknown): Account | undefined {
    const wanted = plainEmail(email)
    // Older state files have e-mail addresses as they were typed.
    return this.all.find((account) => account.email.toLowerCase() === wanted)
  }

  /** Refuses an e-mail address that has no account. */
  get(email: unknown): Account {
    const account = this.find(email)
    if (account) return account
    throw wrongField('email', 'ACCOUNT_UNKNOWN', 'There is no such account.')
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

  /** Gives the device a new session, which replaces its former one. */
  signIn(account: Account, sent: SentFields) {
    const now = this.#clock.now()
    const installationId = textOf(sent.installation_id) || secret()
    const others = account.devices.filter((device) => device.installationId !== installationId)
    if (others.length >= (account.deviceLimit ?? Infinity)) {
      const ticket = secret()
      const until = now + 10 * minute
      this.#tickets.set(ticket, { account, device: sent, until })
      const data = { login_ticket: ticket, ticket_expires_at: until, ...this.summaryOf(account) }
      throw new Refusal(409, 'DEVICE_LIMIT_EXCEEDED', 'Too many devices are signed in.', { data })
    }
    const device: Device = {
      id: randomInt(2 ** 40),
      token: `Bearer ${secret()}`,
      installationId,
      platform: textOf(sent.platform),
      model: textOf(sent.model),
      osVersion: textOf(sent.os_version),
      appVersion: textOf(sent.app_version),
      lastActiveAt: now,
    }
    account.devices = [...others, device]
    return {
      auth_data: device.token,
      device_id: device.id,
      device_summary: this.summaryOf(account, device),
    }
  }

  /** Signs these devices out, and then signs in the device that was refused with the ticket. */
  replace(ticket: string, deviceIds: unknown) {
    const waiting = this.#tickets.get(ticket)
    this.#tickets.delete(ticket)
    if (!waiting || waiting.until <= this.#clock.now()) {
      throw new Refusal(410, 'TICKET_EXPIRED', 'Sign in again.')
    }
    signOut(waiting.account, Array.isArray(deviceIds) ? deviceIds : [])
    return this.signIn(waiting.account, waiting.device)
  }

  /** Ends every session and sign-in that used the former password. */
  changePassword(account: Account, password: string): void {
    account.password = hashPassword(password)
    account.devices = []
    for (const [ticket, waiting] of this.#tickets) {
      if (waiting.account === account) this.#tickets.delete(ticket)
    }
  }

  /** The account's devices as the API describes them to the current one. */
  summaryOf({ devices, deviceLimit }: Account, current?: Device) {
    const now = this.#clock.now()
    return {
      limit: deviceLimit ?? 0,
      unlimited: deviceLimit === null,
      used: devices.length,
      remaining: deviceLimit === null ? null : Math.max(deviceLimit - devices.length, 0),
      server_time: now,
      heartbeat_seconds: 3,
      offline_seconds: offlineAfter,
      devices: devices.map((device) => ({
        id: device.id,
        type: ['android', 'ios'].includes(device.platform) ? 'mobile' : 'desktop',
        platform: device.platform,
        model: device.model,
        os_version: device.osVersion,
        app_version: device.appVersion,
        is_current: device === current,
        status: now - device.lastActiveAt < offlineAfter ? 'online' : 'offline',
        // Older state files have 0 where it is unknown.
        last_active_at: device.lastActiveAt || null,
      })),
    }
  }
}

export function signOut(account: Account, deviceIds: readonly unknown[]): void {
  account.devices = account.devices.filter(({ id }) => !deviceIds.includes(id))
}

/** Seconds without a heartbeat. */
const offlineAfter = 10

export const plainEmail = (typed: unknown): string => textOf(typed).trim().toLowerCase()

export const seedEmail = (name: string): string => `${name}@torvane.example`
/** The password of the demo accounts. It is no secret: they exist on this machine only. */
export const seedPassword = 'torvane'
/** The hash of `seedPassword`. Computing it would take longer than all the rest of a first start. */
const seedHash = 'played cd5b6800c0ceb9f04a953d780c21fbd8357a0534516ed80d39046369f9b76a35'

function hashPassword(password: string, salt = secret()): string {
  return `${salt} ${scryptSync(password, salt, 32).toString('hex')}`
}

export function isPassword({ password }: Account, typed: string): boolean {
  const [salt] = password.split(' ')
  return timingSafeEqual(Buffer.from(password), Buffer.from(hashPassword(typed, salt)))
}

export const secret = (): string => randomBytes(24).toString('hex')
