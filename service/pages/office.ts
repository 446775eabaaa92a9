import { gather } from '../offers.ts'
import { type Offer, Refusal } from '../programme.ts'
import { page } from './frame.ts'
import { type Content, type Html, html } from './html.ts'
import { type Form, Redirect } from './visit.ts'

/** What a programme shows in the back office. */
export interface Section {
  readonly title: string
  readonly show: () => Content
  /** What its forms do, by name (see `action`). Each returns a sentence on what it did, or throws a `Refusal`. */
  readonly actions?: Readonly<Record<string, (form: Form) => string>>
}

/** The back office, where a person plays the staff and other customers. */
export class Office {
  readonly #sections: readonly Section[]
  readonly #actions
  /** The answer to the last form, until the page has shown it. */
  #outcome: { section: Section | undefined; told: Html } | undefined

  constructor(offers: readonly Offer[]) {
    this.#sections = offers.flatMap(({ office }) => office ?? [])
    this.#actions = gather(this.#sections.map(({ actions }) => actions))
  }

  act(name: string, form: Form): string {
    const action = this.#actions.get(name)
    if (!action) throw new Refusal(404, 'NOT_FOUND', `There is no action "${name}".`)
    return action(form)
  }

  /** Redirects to the form's section, so that reloading the page doesn't submit the form again. */
  post({ action = '', ...form }: Form): Redirect {
    const section = this.#sections.find(({ actions = {} }) => Object.hasOwn(actions, action))
    try {
      this.#outcome = { section, told: html`<p role="status">${this.act(action, form)}</p>` }
    } catch (error) {
      if (!section || !(error instanceof Refusal)) throw error
      this.#outcome = { section, told: html`<p role="alert">${error.message}</p>` }
    }
    return new Redirect(`/#${section && idOf(section)}`)
  }

  show(): Html {
    const outcome = this.#outcome
    this.#outcome = undefined
    const links = this.#sections.map((it) => html`<a href="#${idOf(it)}">${it.title}</a>`)
    const sections = this.#sections.map(
      (section) => html`<section id="${idOf(section)}" aria-label="${section.title}">
        <h2>${section.title}</h2>${section === outcome?.section && outcome.told}${section.show()}
      </section>`,
    )
    return page('Back office', html`<nav>${links}</nav>${sections}`, { wide: true })
  }
}

const idOf = ({ title }: Section) => title.toLowerCase().replace(/\W+/g, '-')
