import { day } from '../clock.ts'
import { Refusal, type World, wrongField } from '../programme.ts'

/** Somebody who is an agent, has been one, or has applied. Times are in seconds since the epoch. */
export interface Agent {
  readonly email: string
  status: 'pending' | 'rejected' | 'active' | 'suspended' | 'frozen' | 'revoked'
  readonly application: {
    readonly slug: string
    readonly contact: string
    readonly channelNote: string
    readonly submittedAt: number
    reviewNote?: string
  }
  /** Their subdomain, from the approval on. */
  slug?: string
  /** The subdomain that they ask for in place of `slug`. */
  wantedSlug?: string
  changedAt?: number
}

/** Who is an agent, and under which subdomain. */
export class Agents {
  readonly all: Agent[]
  /** When each subdomain was given up. */
  readonly #released: { slug: string; at: number }[]
  readonly #clock

  constructor({ keep, clock }: World) {
    const kept = keep('agents', { all: [] as Agent[], released: [] })
    this.all = kept.all
    this.#released = kept.released
    this.#clock = clock
  }

  find(email: string | undefined): Agent | undefined {
    return this.all.find((agent) => agent.email === email)
  }

  /** Returns the agent with that e-mail address; refuses when there is none or they are not active. */
  active(email: string): Agent {
    const agent = this.find(email)
    if (agent?.status === 'active') return agent
    throw new Refusal(403, 'AGENT_NOT_ACTIVE', 'Only an active agent can do this.')
  }

  /** Why the subdomain can't be taken; undefined when it is free. */
  issueWith(slug: string): keyof typeof slugIssues | undefined {
    if (slug.length > 20 || !/^[a-z0-9]+(-[a-z0-9]+)*$/.test(slug)) return 'invalid'
    if (reserved.includes(slug)) return 'reserved'
    if (this.all.some((agent) => agent.slug === slug || reviewedSlug(agent) === slug))
      return 'taken'
    const now = this.#clock.now()
    if (this.#released.some((it) => it.slug === slug && now < it.at + cooldown)) return 'cooldown'
  }

  apply(
    email: string,
    { slug, contact, channelNote }: Omit<Agent['application'], 'submittedAt'>,
  ): Agent {
    const former = this.find(email)
    if (former && former.status !== 'rejected') {
      throw new Refusal(409, 'AGENT_APPLIED', 'You have applied already.')
    }
    this.#refuseUnlessFree(slug)
    if (contact === '' || contact.length > 120) {
      throw wrongField('contact', 'CONTACT_INVALID', 'Give a contact of up to 120 characters.')
    }
    if (channelNote.length > 500) {
      throw wrongField('channel_note', 'NOTE_TOO_LONG', 'Use up to 500 characters.')
    }
    const application = { slug, contact, channelNote, submittedAt: this.#clock.now() }
    const agent: Agent = { email, status: 'pending', application }
    if (former) return Object.assign(former, agent)
    this.all.push(agent)
    return agent
  }

  askForChange(email: string, slug: string): void {
    const agent = this.active(email)
    if (agent.wantedSlug) throw new Refusal(409, 'CHANGE_PENDING', 'A change is in review already.')
    if (this.#clock.now() < (nextChangeOf(agent) ?? 0)) {
      throw new Refusal(409, 'CHANGE_TOO_SOON', 'A change is allowed once every 30 days.')
    }
    this.#refuseUnlessFree(slug)
    agent.wantedSlug = slug
  }

  /** Approves the agent's application, or the other subdomain that they ask for. */
  approve(agent: Agent): void {
    const slug = reviewedSlug(agent)
    if (agent.status === 'pending') agent.status = 'active'
    else agent.changedAt = this.#clock.now()
    this.#release(agent)
    agent.slug = slug
  }

  decline(agent: Agent, reason: string): void {
    agent.wantedSlug = undefined
    if (agent.status !== 'pending') return
    agent.status = 'rejected'
    agent.application.reviewNote = reason
  }

  revoke(agent: Agent): void {
    agent.status = 'revoked'
    this.#release(agent)
  }

  #release(agent: Agent): void {
    if (agent.slug) this.#released.push({ slug: agent.slug, at: this.#clock.now() })
    agent.slug = agent.wantedSlug = undefined
  }

  #refuseUnlessFree(slug: string): void {
    const issue = this.issueWith(slug)
    if (issue) throw wrongField('slug', `SLUG_${issue.toUpperCase()}`, slugIssues[issue])
  }
}

/** Whether their friends' orders earn them commission, even if it is held back for now. */
export const isAgent = (agent: Agent | undefined): boolean =>
  agent?.status === 'active' || agent?.status === 'suspended' || agent?.status === 'frozen'

/** The subdomain that is in review. */
export const reviewedSlug = ({ status, application, wantedSlug }: Agent): string | undefined =>
  status === 'pending' ? application.slug : wantedSlug

export const nextChangeOf = ({ changedAt }: Agent): number | undefined =>
  changedAt && changedAt + cooldown

const cooldown = 30 * day
const reserved = ['admin', 'api', 'console', 'help', 'mail', 'pay', 'support', 'torvane', 'www']
const slugIssues = {
  invalid: 'This is no valid subdomain.',
  reserved: 'This name is reserved.',
  taken: 'This subdomain is taken.',
  cooldown: 'This subdomain was released recently.',
}
