import { Notifier } from '../../state/container/notifier.ts'
import { family } from '../../state/container/provide.ts'
import { NotifierProvider } from '../../state/container/provider.ts'
import type { Scope } from '../../state/container/scope.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { type PlatformAgent, platformAgentProvider } from '../agent.ts'
import type { AgentApplication } from '../operations.ts'
import { isAgentSlugWellFormed, type PlatformAgentSlugCheck } from '../records/slug.ts'

/** What the form is opened for. */
export interface ApplyPurpose {
  /** To begin with. */
  readonly slug?: string
  /** Whether an agent asks for another subdomain, in place of somebody who applies. */
  readonly isChange?: boolean
}

export interface ApplyFormState extends AgentApplication {
  readonly checking: boolean
  /** What the service says of the slug in the field. */
  readonly check: PlatformAgentSlugCheck | null
  /** Why it has said nothing. */
  readonly checkError: string | null
  readonly submitting: boolean
  /** Whether it was submitted before it was ready. From then on, what it lacks is shown. */
  readonly attempted: boolean
  readonly error: string | null
  readonly isDone: boolean
}

/** An application, or the wish for another subdomain. The subdomain is checked while it is typed. */
class ApplyForm extends Notifier<ApplyFormState> {
  readonly #purpose
  /** That of the account which has opened the form: it sends nothing for the next one. */
  #agent!: PlatformAgent
  #pause: ReturnType<typeof setTimeout> | undefined
  #checking: AbortController | undefined

  constructor(scope: Scope, purpose: ApplyPurpose) {
    super(scope)
    this.#purpose = purpose
  }

  protected override build(): ApplyFormState {
    const { slug = '', isChange } = this.#purpose
    this.#agent = this.notifier(platformAgentProvider)
    this.onDispose(() => this.#dropCheck())
    // An agent's own subdomain is not one to change to.
    if (!isChange) this.#schedule(slug)
    return {
      ...unchecked,
      slug,
      contact: '',
      channelNote: '',
      submitting: false,
      attempted: false,
      error: null,
      isDone: false,
    }
  }

  setSlug(text: string): void {
    const slug = text.trim()
    // A key that the field has dropped.
    if (slug === this.state.slug) return
    this.change({ ...unchecked, slug, error: null })
    this.#schedule(slug)
  }

  setContact(contact: string): void {
    this.change({ contact, error: null })
  }

  setChannelNote(channelNote: string): void {
    this.change({ channelNote })
  }

  async submit(): Promise<void> {
    if (this.state.submitting || this.state.isDone) return
    this.change({ submitting: true })
    if (this.state.checkError !== null) await this.#check()
    const { slug } = this.state
    const [contact, channelNote] = [this.state.contact.trim(), this.state.channelNote.trim()]
    const { isChange } = this.#purpose
    if (!this.mounted || !isSlugAvailable(this.state) || (!isChange && contact === '')) {
      return this.change({ submitting: false, attempted: true })
    }
    this.change({ error: null })
    try {
      await (isChange
        ? this.#agent.changeDomain(slug)
        : this.#agent.apply({ slug, contact, channelNote }))
      this.change({ submitting: false, isDone: true })
    } catch (failure) {
      this.change({ submitting: false, error: reportFailure('Applying', failure) })
    }
  }

  #schedule(slug: string): void {
    this.#dropCheck()
    if (isAgentSlugWellFormed(slug)) this.#pause = setTimeout(() => void this.#check(), 300)
  }

  async #check(): Promise<void> {
    const { signal } = (this.#checking = new AbortController())
    const { slug } = this.state
    this.change({ ...unchecked, checking: true })
    try {
      const check = await this.#agent.checkSlug(slug, signal)
      if (!signal.aborted)
        this.change({ checking: false, check: check.slug === slug ? check : null })
    } catch (failure) {
      if (signal.aborted) return
      this.change({ checking: false, checkError: reportFailure('Checking a subdomain', failure) })
    }
  }

  #dropCheck(): void {
    clearTimeout(this.#pause)
    this.#checking?.abort()
  }
}

const unchecked = { checking: false, check: null, checkError: null }

export const applyFormProvider = family(
  (_page: string, purpose: ApplyPurpose) =>
    new NotifierProvider((scope) => new ApplyForm(scope, purpose), false),
)

export const isSlugAvailable = ({ check }: ApplyFormState): boolean => check?.available === true

/** What the field keeps of its text. */
export const filterSlug = (text: string): string =>
  text
    .slice(0, 20)
    .replace(/[^a-zA-Z0-9-]/g, '')
    .toLowerCase()
