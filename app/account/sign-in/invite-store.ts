import { day } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { number, string } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { platformConfigProvider } from '../../platform/config/load.ts'
import type { Registration } from '../../platform/operations/sign-in.ts'
import { isOver, serviceNow } from '../../platform/service-clock.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'

const Invitation = record({
  code: string,
  expires: number.through(
    (milliseconds) => new Date(milliseconds),
    (date) => date.getTime(),
  ),
})

/** Stores the invitation code from a link, for a registration within 30 days. */
export class PlatformInviteStore extends Notifier<void> {
  protected override build(): void {}

  /** Stores the invitation code of a link in place of an earlier one. A link without a code changes nothing. */
  async capture({ searchParams }: URL): Promise<void> {
    const code = (searchParams.get('code') ?? searchParams.get('invite_code') ?? '').trim()
    if (code === '' || code.length > 64) return
    const expires = new Date(serviceNow() + 30 * day)
    await this.#save(Invitation.toJson({ code, expires }))
  }

  async code(): Promise<string | undefined> {
    const preferences = this.read(preferencesProvider)
    const invitation = await preferences.getInvitation(this.#origin, Invitation.fromJson)
    return invitation && !isOver(invitation.expires) ? invitation.code : undefined
  }

  /** Deletes the code after a registration. */
  clear(): Promise<void> {
    return this.#save(undefined)
  }

  /** Returns the invitation fields for a registration. A typed code has precedence over a stored one. */
  async selection(typed: string): Promise<Pick<Registration, 'inviteCode' | 'inviteSource'>> {
    if (typed.trim()) return { inviteCode: typed.trim(), inviteSource: 'form' }
    const inviteCode = await this.code()
    return inviteCode === undefined ? {} : { inviteCode, inviteSource: 'global' }
  }

  /** A failure is only logged, so that it never prevents a registration. */
  async #save(invitation: JsonObject | undefined): Promise<void> {
    try {
      await this.read(preferencesProvider).saveInvitation(this.#origin, invitation)
    } catch (error) {
      logFailure('invitation', error)
    }
  }

  /** The first configured origin, since the one in use may change before the registration. */
  get #origin(): string {
    return this.read(platformConfigProvider).apiOrigins[0] as string
  }
}

export const platformInviteStoreProvider = provide(PlatformInviteStore)
