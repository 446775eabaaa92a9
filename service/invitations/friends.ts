import { randomInt } from 'node:crypto'
import { type Account, seedEmail } from '../accounts.ts'
import { givePlan, plans } from '../plans.ts'
import { type SentFields, textOf, type World, wrongField } from '../programme.ts'
import type { Friend } from './rewards.ts'

/** The invitation codes of all accounts, and who has registered with which. */
export function keepFriends({ accounts, clock, keep, news, origins }: World) {
  const { codes, friends } = keep('invitations', {
    codes: [{ code: 'FRIEND', email: seedEmail('demo') }],
    /** Oldest first. */
    friends: [] as Friend[],
  })
  const typedCode = (sent: SentFields) => textOf(sent.invite_code).trim().toUpperCase()
  const ownerOf = (typed: string) => codes.find(({ code }) => code === typed)?.email

  news.on('registering', (sent) => {
    const typed = typedCode(sent)
    // The app sends the code of a link also when the field was emptied: a refusal would lock the person out.
    if (typed === '' || sent.invite_source === 'global' || ownerOf(typed)) return
    throw wrongField('invite_code', 'INVITE_CODE_INVALID', 'There is no such invitation code.')
  })
  news.on('registered', ({ email }, sent) => {
    const inviter = ownerOf(typedCode(sent))
    if (!inviter) return
    const source = sources.get(sent.invite_source) ?? 'form'
    friends.push({ email, inviter, registeredAt: clock.now(), source, rewards: [] })
  })

  /** The account's invitation code, which is made at first use. */
  const codeOf = (email: string): string => {
    const kept = codes.find((entry) => entry.email === email)
    if (kept) return kept.code
    const code = Array.from({ length: 8 }, () => letters[randomInt(letters.length)]).join('')
    if (!ownerOf(code)) codes.push({ code, email })
    return codeOf(email)
  }

  return {
    friends,
    codeOf,
    linkOf: (email: string) => `${origins.website}/invite/?code=${codeOf(email)}`,
    friendsOf: (email: string) => friends.filter(({ inviter }) => inviter === email),
    /** Registers a friend with the e-mail address and password of a demo account. An existing account stays as it is. */
    signUp: (inviter: Account, name: string, source: Friend['source'] = 'form'): Account => {
      accounts.seed(name, (account) => {
        givePlan(account, plans.free, clock.now(), null)
        const invite_source = source === 'link' ? 'global' : source
        news.emit('registered', account, { invite_code: codeOf(inviter.email), invite_source })
      })
      return accounts.get(seedEmail(name))
    },
  }
}

export type Friends = ReturnType<typeof keepFriends>

/** Hides most of an e-mail address: a friend is still recognised, a stranger can't be written to. */
export const maskEmail = (email: string): string =>
  email.replace(/^([^@](?:[^@](?=[^@]))?)[^@]*/u, '$1***')

const sources = new Map<unknown, Friend['source']>([
  ['global', 'link'],
  ['agent_domain', 'agent_domain'],
])

/** Without letters and digits that look alike on a poster, such as O and 0. */
const letters = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'
