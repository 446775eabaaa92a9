import { StartError } from '../host/start-error.ts'
import { readTextIfThere } from '../host/storage/read-file.ts'
import { replaceFile } from '../host/storage/replace-file.ts'
import { TaskQueue } from '../host/storage/task-queue.ts'
import type { Account } from './accounts.ts'

/** Stores the service's state from one start to the next. Its errors are one sentence, which never quotes the file. */
export class StateFile {
  readonly #path: string | undefined
  readonly #state: { accounts: Account[]; [piece: string]: unknown }
  readonly #writes = new TaskQueue()
  #saved: string | undefined

  /** Without a path, nothing is stored. */
  static async open(path: string | undefined): Promise<StateFile> {
    try {
      return new StateFile(path, path && (await readTextIfThere(path)))
    } catch {
      throw damaged(path)
    }
  }

  private constructor(path: string | undefined, text: string | undefined) {
    const { linePort, ...state } = JSON.parse(text ?? '{"accounts":[]}')
    if (!state.accounts.every(isAccount)) throw damaged(path)
    this.#path = path
    // The first version stored only the port.
    this.#state = { lineProxy: { port: linePort ?? 0 }, ...state }
    this.#saved = text && this.#outline()
  }

  get accounts(): Account[] {
    return this.#state.accounts
  }

  keep<Piece extends object>(name: string, fresh: Piece): Piece {
    const stored = this.#state[name] ?? {}
    const piece = { ...fresh, ...stored }
    const fits = ([key, value]: [string, unknown]) =>
      value == null || isLike(Reflect.get(piece, key), value)
    if (!isLike(stored, {}) || !Object.entries(fresh).every(fits)) throw damaged(this.#path)
    this.#state[name] = piece
    return piece
  }

  /** Writes only when something has changed, or the last write has failed. */
  save(): Promise<void> {
    return this.#writes.run(async () => {
      const outline = this.#path && this.#outline()
      if (!this.#path || outline === this.#saved) return
      await replaceFile(this.#path, JSON.stringify(this.#state)).catch((cause) => {
        const advice = 'make room on the disk, or make the file writable for you'
        throw new StartError(`The played service can’t write ${this.#path}: ${advice}.`, { cause })
      })
      this.#saved = outline
    })
  }

  /** Differs when the state has to be stored. Heartbeat times are rounded, so that they cause a write every 5 minutes. */
  #outline(): string {
    return JSON.stringify(this.#state, (key, value) =>
      key === 'lastActiveAt' ? Math.floor(value / 300) : value,
    )
  }
}

const damaged = (path: string | undefined) =>
  new StartError(`The played service can’t read ${path}: delete that file to let it begin anew.`)

const isLike = (value: unknown, model: unknown): boolean =>
  value !== null && typeof value === typeof model && Array.isArray(value) === Array.isArray(model)

const isAccount = ({ email, password, subscriptionToken, devices }: Account): boolean =>
  [email, password, subscriptionToken].every((text) => typeof text === 'string') &&
  devices.every(({ token }) => typeof token === 'string')
