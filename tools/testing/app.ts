import type { Locator, Page } from 'playwright-core'
import { seedEmail, seedPassword } from '../../service/accounts.ts'
import { type Hands, mouse } from './hands.ts'

/** What a person does in the app, in English. Each step waits for what it needs. */
export class App {
  readonly #page: Page
  readonly #hands: Hands

  constructor(page: Page, hands = mouse) {
    this.#page = page
    this.#hands = hands
  }

  async started(): Promise<void> {
    await this.#page.getByRole('navigation').waitFor()
  }

  async goTo(tab: string): Promise<void> {
    await this.#hands.press(this.tab(tab))
  }

  tab(name: string | RegExp): Locator {
    return this.#page.getByRole('navigation').getByRole('button', { name })
  }

  async openLines(): Promise<void> {
    await this.goTo('Connect')
    await this.press(/^Current line/)
  }

  /** The button with this name, which a string gives in full. Of several, the last one lies on top. */
  button(name: string | RegExp): Locator {
    return this.#page.getByRole('button', { name, exact: true }).last()
  }

  /** As `button`, but leaves out inert ones, such as those of a covered page. */
  offered(name: string | RegExp): Locator {
    const named = this.#page.getByRole('button', { name, exact: true })
    return named
      .and(this.#page.locator('button:not([inert] *), [role=button]:not([inert] *)'))
      .last()
  }

  async press(name: string | RegExp): Promise<void> {
    await this.#hands.press(this.#hands === mouse ? this.button(name) : this.offered(name))
  }

  async fill(label: string, text: string): Promise<void> {
    const field = this.#page.getByLabel(label, { exact: true }).filter({ visible: true }).last()
    if (this.#hands !== mouse) await this.#hands.reach(field)
    await field.fill(text)
  }

  async tick(name: string | RegExp): Promise<void> {
    await this.#hands.press(this.#page.getByRole('checkbox', { name }).last())
  }

  /** Selects a radio button. */
  async choose(name: string | RegExp): Promise<void> {
    await this.#hands.choose(this.#page.getByRole('radio', { name }).last())
  }

  clipboard(): Promise<string> {
    return this.#page.evaluate(() => navigator.clipboard.readText())
  }

  /** Waits for a text, or a part of one. */
  async sees(text: string | RegExp): Promise<void> {
    await this.#shown(text).waitFor()
  }

  async seesNo(text: string | RegExp): Promise<void> {
    await this.#shown(text).waitFor({ state: 'detached' })
  }

  #shown(text: string | RegExp): Locator {
    return this.#page.getByText(text).filter({ visible: true }).first()
  }

  /** Waits until the focus is somewhere in the page, and has not fallen to its body. */
  async hasFocus(): Promise<void> {
    await this.#page.waitForFunction(() => document.activeElement !== document.body)
  }

  /** Goes back in the browser. */
  async back(): Promise<void> {
    await this.#historyRests()
    await this.#page.goBack()
  }

  /** Loads the page anew, also after something has closed. */
  async reload(): Promise<void> {
    await this.#historyRests()
    await this.#page.reload()
  }

  /**
   * When something closes other than by the browser's way back, the app goes back in the history itself, 250 ms later.
   * At the same moment, the browser would drop another navigation.
   */
  async #historyRests(): Promise<void> {
    await this.#page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 250)))
  }

  /** Signs in, from a tab with that button. The account is a name such as "demo" or an e-mail address. */
  async signIn(account = 'demo', password = seedPassword): Promise<void> {
    await this.press('Sign in')
    await this.enterLogin(account, password)
    await this.#page.getByLabel('Password', { exact: true }).waitFor({ state: 'detached' })
  }

  /** Sends the form of the sign-in page. */
  async enterLogin(account = 'demo', password = seedPassword): Promise<void> {
    await this.fill('Email', account.includes('@') ? account : seedEmail(account))
    await this.fill('Password', password)
    await this.#page.keyboard.press('Enter')
  }

  /** The mascot, while the connection is on. */
  connected(): Locator {
    return this.#page.getByRole('button', { description: 'Connected', exact: true })
  }

  async connect(): Promise<void> {
    await this.goTo('Connect')
    await this.#hands.press(this.#page.getByRole('button', { name: 'Connect now' }).first())
    await this.connected().waitFor()
  }
}
