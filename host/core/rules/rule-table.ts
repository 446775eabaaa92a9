import { PrefixIndex, parseAddress } from './address.ts'
import {
  type Condition,
  type OtherCondition,
  type Target,
  unjudged,
  type Verdict,
} from './rules.ts'

/** Finds the first of many conditions that matches, by indexes of names and address ranges. */
export class RuleTable {
  readonly #names = new Map<string, number>()
  readonly #parents = new Map<string, number>()
  readonly #prefixes = new PrefixIndex()
  readonly #prefixesOfNames = new PrefixIndex()
  readonly #others: { position: number; condition: OtherCondition }[] = []
  /** The position of the first prefix that needs a DNS lookup for a name. */
  #firstPrefixOfNames = Infinity
  #hasPrefixes = false
  #hasUnjudged = false

  constructor(conditions: Iterable<Condition>) {
    let position = 0
    for (const condition of conditions) this.#add(condition, position++)
  }

  #add(condition: Condition, position: number): void {
    switch (condition.kind) {
      case 'name': {
        const { name, withSelf, withSubdomains } = condition
        if (withSelf && !this.#names.has(name)) this.#names.set(name, position)
        if (withSubdomains && !this.#parents.has(name)) this.#parents.set(name, position)
        break
      }
      case 'prefix':
        this.#hasPrefixes = true
        this.#prefixes.add(condition.prefix, position)
        if (!condition.needsAddress) break
        this.#prefixesOfNames.add(condition.prefix, position)
        this.#firstPrefixOfNames = Math.min(this.#firstPrefixOfNames, position)
        break
      case 'other':
        if (condition === unjudged) this.#hasUnjudged = true
        else this.#others.push({ position, condition })
    }
  }

  /** The position of the first condition that needs a DNS lookup. Not cached, since its rule set may be reloaded. */
  get #needsAddressFrom(): number {
    const other = this.#others.find(({ condition }) => condition.needsAddress)
    return Math.min(this.#firstPrefixOfNames, other?.position ?? Infinity)
  }

  get needsAddress(): boolean {
    return this.#needsAddressFrom < Infinity
  }

  /** The position of the first condition that matches, or infinity. */
  find(target: Target): number {
    let first = Infinity
    const { name, address } = target
    if (name !== undefined) {
      first = this.#names.get(name) ?? Infinity
      for (let dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1))
        first = Math.min(first, this.#parents.get(name.slice(dot + 1)) ?? Infinity)
    }
    if (address) {
      const prefixes = name === undefined ? this.#prefixes : this.#prefixesOfNames
      first = Math.min(first, prefixes.find(address))
    }
    for (const { position, condition } of this.#others) {
      if (position > first) break
      if (condition.judge(target)) return position
    }
    return first
  }

  /** Whether any condition matches. */
  judge(target: Target): Verdict {
    if (this.find(target) < Infinity) return true
    const open =
      this.#hasUnjudged ||
      (this.#hasPrefixes && !target.address) ||
      this.#others.some(({ condition }) => condition.judge(target) === undefined)
    return open ? undefined : false
  }

  /** As `find`, but with a DNS lookup if a condition needs the address of a name before another one matches. */
  async findResolved(
    target: Target,
    lookUp: (name: string) => Promise<readonly string[]>,
  ): Promise<number> {
    const first = this.find(target)
    if (target.name === undefined || first < this.#needsAddressFrom) return first
    const addresses = await lookUp(target.name)
    const found = addresses.map((text) => this.find({ ...target, address: parseAddress(text) }))
    return Math.min(first, ...found)
  }
}
