import { EventEmitter } from 'node:events'
import { Accounts } from './accounts.ts'
import { Clock } from './clock.ts'
import type { Page } from './pages/visit.ts'
import type { Offer, Operation, Programme, World } from './programme.ts'
import type { StateFile } from './state-file.ts'

/** The programmes, set up in one world, and all that they offer together. */
export class Offers {
  readonly world: World
  readonly all: readonly Offer[]
  readonly operations: ReadonlyMap<string, Operation>
  readonly pages: ReadonlyMap<string, Page>
  readonly #file: StateFile
  #isSaved = true

  constructor(
    programmes: readonly Programme[],
    file: StateFile,
    surroundings: Pick<World, 'origins' | 'print'>,
  ) {
    const clock = new Clock()
    const setUp = new Map<Programme, Offer>()
    this.world = {
      ...surroundings,
      accounts: new Accounts(file.accounts, clock),
      clock,
      news: new EventEmitter(),
      keep: (name, fresh) => file.keep(name, fresh),
      use: <Offered extends Offer>(programme: Programme<Offered>) => {
        if (!setUp.has(programme)) setUp.set(programme, programme(this.world))
        return setUp.get(programme) as Offered
      },
    }
    this.#file = file
    this.all = programmes.map(this.world.use)
    const told = () => Object.assign({}, ...this.all.map((offer) => offer.publicConfig?.()))
    this.operations = gather([
      { 'GET guest/comm/config': told },
      ...this.all.map(({ operations }) => operations),
    ])
    this.pages = gather(this.all.map(({ pages }) => pages))
    for (const offer of this.all) offer.seed?.()
  }

  /** Does what has become due, then runs a change of the state. Returns its result once the state is stored. */
  async run<Result>(change: () => Result): Promise<Result> {
    try {
      for (const offer of this.all) offer.catchUp?.()
      return change()
    } finally {
      await this.#save()
    }
  }

  /** On a full disk the service goes on from memory, and prints the error once. */
  async #save(): Promise<void> {
    try {
      await this.#file.save()
      this.#isSaved = true
    } catch (error) {
      if (this.#isSaved) this.world.print((error as Error).message)
      this.#isSaved = false
    }
  }
}

/** Fails when two programmes claim one name. */
export function gather<Value>(
  tables: readonly (Readonly<Record<string, Value>> | undefined)[],
): Map<string, Value> {
  const all = new Map<string, Value>()
  for (const [name, value] of tables.flatMap((table) => Object.entries(table ?? {}))) {
    if (all.has(name)) throw new Error(`Two programmes offer "${name}".`)
    all.set(name, value)
  }
  return all
}
