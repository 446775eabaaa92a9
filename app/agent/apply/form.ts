import { Notifier } from '../../state/container/notifier.ts'
import { family } from '../../state/container/provide.ts'
import { NotifierProvider } from '../../state/container/provider.ts'
import type { Scope } from '../../state/container/scope.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { type PlatformAgent, platformAgentProvider } from '../agent.ts'
import type { AgentApplication } from '../operations.ts'
import { isAgentSlugWellFormed, type PlatformAgentSlugCheck } from '../records/slug.ts'

/** Whether the form is for an application or for a change of the subdomain. */
export interface ApplyPurpose {
  /** The initial subdomain. */
  readonly slug?: string
  /** Whether an agent requests another subdomain. Otherwise, this is an application. */
  readonly isChange?: boolean
}

export interface ApplyFormState extends AgentApplication {
  readonly checking: boolean
  /** Whether the subdomain in the field is available, and if not, why. */
  readonly check: PlatformAgentSlugCheck | null
  /** Why the last check of the subdomain failed. */
  readonly checkError: string | null
  readonly submitting: boolean
  /** Whether an incomplete form was submitted. From then on, missing fields are marked. */
  readonly attempted: boolean
  readonly error: string | null
  readonly isDone: boolean
}

/** The form for an application or a change of the subdomain, which is checked during typing, debounced. */
class ApplyForm extends Notifier<ApplyFormState> {
  readonly #purpose
  /** The notifier of the account that has opened the form, so that nothing is sent for another account. */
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
    // An agent's current subdomain needs no check: they can't change to it.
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
    // Unchanged, because `filterSlug` has removed the typed character.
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

/** Removes characters that a subdomain can't contain, and limits its length. */
export const filterSlug = (text: string): string =>
  text
    .slice(0, 20)
    .replace(/[^a-zA-Z0-9-]/g, '')
    .toLowerCase()
