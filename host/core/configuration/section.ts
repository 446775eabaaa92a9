import { rejected } from '../core-failure.ts'

/**
 * Reads options of a configuration. Those that people write by hand are taken as they are meant: a port as text, a
 * password as a number. An option that has no default has to be there.
 */
export class Section {
  /** Names the section in messages. */
  readonly title: string
  readonly values: Readonly<Record<string, unknown>>

  constructor(title: string, values: unknown) {
    if (typeof values !== 'object' || values === null || Array.isArray(values))
      throw rejected(`${title} has no options.`)
    this.title = title
    this.values = values as Record<string, unknown>
  }

  has(key: string): boolean {
    return Object.hasOwn(this.values, key) && this.values[key] !== null
  }

  text(key: string, missing?: string): string {
    return this.#read(key, missing, (value) => {
      if (['string', 'number', 'boolean'].includes(typeof value)) return String(value)
    })
  }

  number(key: string, missing?: number): number {
    return this.#read(key, missing, (value) => {
      const number = typeof value === 'string' && value !== '' ? Number(value) : value
      if (typeof number === 'number' && Number.isFinite(number)) return number
    })
  }

  port(key: string, missing?: number): number {
    const port = this.number(key, missing)
    if (Number.isInteger(port) && port > 0 && port < 65536) return port
    throw rejected(`${this.title}: "${key}" is no port.`)
  }

  flag(key: string, missing?: boolean): boolean {
    return this.#read(key, missing, (value) => {
      if (typeof value === 'boolean') return value
    })
  }

  choice<Choice extends string>(key: string, choices: readonly Choice[], missing?: Choice): Choice {
    return this.#read(key, missing, (value) => choices.find((choice) => choice === value))
  }

  /** Returns an empty list when the option is missing. */
  texts(key: string): string[] {
    return this.#read(key, [], (value) => {
      if (Array.isArray(value) && value.every((item) => typeof item !== 'object'))
        return value.map(String)
    })
  }

  /** Returns the nested section; an empty one when the option is missing. */
  section(key: string): Section {
    return new Section(`${this.title}: "${key}"`, this.has(key) ? this.values[key] : {})
  }

  sections(key: string): Section[] {
    const list = this.#read(key, [], (value): unknown[] | undefined => {
      if (Array.isArray(value)) return value
    })
    return list.map((item, index) => new Section(`${key}[${index}]`, item))
  }

  #read<Value>(
    key: string,
    missing: Value | undefined,
    read: (value: unknown) => Value | undefined,
  ): Value {
    const value = this.has(key) ? read(this.values[key]) : missing
    if (value !== undefined) return value
    const problem = this.has(key) ? 'has no usable value' : 'is missing'
    throw rejected(`${this.title}: "${key}" ${problem}.`)
  }
}
