import { isDeepStrictEqual } from 'node:util'
import { TaskQueue } from './task-queue.ts'

/** Values by key that are kept as one document: read at the first use, and written whole after each change. */
export class StoredValues<Value> {
  readonly #read: () => Promise<Record<string, Value>>
  readonly #write: (values: Record<string, Value>) => Promise<void>
  readonly #queue = new TaskQueue()
  #values: Map<string, Value> | undefined

  constructor(
    read: () => Promise<Record<string, Value>>,
    write: (values: Record<string, Value>) => Promise<void>,
  ) {
    this.#read = read
    this.#write = write
  }

  get(key: string): Promise<Value | undefined> {
    return this.#queue.run(async () => (await this.#open()).get(key))
  }

  /** Changes the values once the change is written. One that can't be written is dropped. */
  change(edit: (values: Map<string, Value>) => void): Promise<void> {
    return this.#queue.run(async () => {
      const present = await this.#open()
      const changed = new Map(present)
      edit(changed)
      // Saves a write when nothing has changed: each start removes values that don't exist.
      if (isDeepStrictEqual(changed, present)) return
      await this.#write(Object.fromEntries(changed))
      this.#values = changed
    })
  }

  /** Removes all values, also when the document can't be read. */
  clear(): Promise<void> {
    return this.#queue.run(async () => {
      await this.#write({})
      this.#values = new Map()
    })
  }

  async #open(): Promise<Map<string, Value>> {
    return (this.#values ??= new Map(Object.entries(await this.#read())))
  }
}
