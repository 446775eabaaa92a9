import { randomInt } from 'node:crypto'
import { minute } from '../clock.ts'
import { type World, wrongField } from '../programme.ts'
import { mailProgramme } from './mail.ts'

/** The codes by which people show that an address is theirs. */
export class EmailCodes {
  readonly #sent = new Map<string, { code: string; until: number; triesLeft: number }>()
  readonly #world: World

  constructor(world: World) {
    this.#world = world
  }

  /** Replaces the code that was sent before. */
  send(email: string): void {
    const { clock, use } = this.#world
    const code = String(randomInt(100_000, 1_000_000))
    this.#sent.set(email, { code, until: clock.now() + 10 * minute, triesLeft: 5 })
    use(mailProgramme).send(email, `Your code is ${code}. It is good for ten minutes.`)
  }

  /** Runs `allowed` if the code is right. The code can be used again only if `allowed` refuses. */
  spend<Result>(email: string, typed: unknown, allowed: () => Result): Result {
    const sent = this.#sent.get(email)
    if (sent && (sent.triesLeft === 0 || sent.until <= this.#world.clock.now())) {
      const message = 'The e-mail code is no longer valid. Ask for a new one.'
      throw wrongField('email_code', 'EMAIL_CODE_EXPIRED', message)
    }
    if (!sent || sent.code !== typed) {
      if (sent) sent.triesLeft--
      throw wrongField('email_code', 'EMAIL_CODE_INVALID', 'The e-mail code is wrong.')
    }
    const result = allowed()
    this.#sent.delete(email)
    return result
  }
}
