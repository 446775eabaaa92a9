import { isIP } from 'node:net'

/** An IP address as a number. An IPv4-mapped IPv6 address counts as IPv4. */
export interface Address {
  bits: 32 | 128
  value: bigint
}

export interface Prefix extends Address {
  /** The number of leading bits that count; the others are zero. */
  length: number
}

/** Returns undefined when the text is no IP address, but a name. */
export function parseAddress(text: string): Address | undefined {
  switch (isIP(text)) {
    case 4:
      return { bits: 32, value: parseIPv4(text) }
    case 6: {
      const value = parseIPv6(text)
      return value >> 32n === 0xffffn
        ? { bits: 32, value: value & 0xffff_ffffn }
        : { bits: 128, value }
    }
  }
}

function parseIPv4(text: string): bigint {
  return BigInt(text.split('.').reduce((value, part) => value * 256 + Number(part), 0))
}

function parseIPv6(text: string): bigint {
  const [bare = ''] = text.split('%')
  const [head = [], tail = []] = bare.split('::').map(groupsOf)
  const missing = Array<bigint>(8 - head.length - tail.length).fill(0n)
  return [...head, ...missing, ...tail].reduce((value, group) => (value << 16n) | group, 0n)
}

function groupsOf(text: string): bigint[] {
  if (text === '') return []
  return text.split(':').flatMap((group) => {
    if (!group.includes('.')) return BigInt(`0x${group}`)
    const embedded = parseIPv4(group)
    return [embedded >> 16n, embedded & 0xffffn]
  })
}

export function writeAddress({ bits, value }: Address): string {
  const groups =
    value
      .toString(16)
      .padStart(bits / 4, '0')
      .match(bits === 32 ? /../g : /..../g) ?? []
  return bits === 32 ? groups.map((group) => parseInt(group, 16)).join('.') : groups.join(':')
}

/** Reads "10.0.0.0/8"; an address alone is a prefix of full length. */
export function parsePrefix(text: string): Prefix | undefined {
  const [start = '', length, ...rest] = text.split('/')
  const address = parseAddress(start)
  if (!address || rest.length > 0 || !/^\d{1,3}$/.test(length ?? '0')) return
  const { bits } = address
  const written = isIP(start) === 4 ? 32 : 128
  const counted = length === undefined ? bits : Number(length) - (written - bits)
  if (counted < 0 || counted > bits) return
  const ignored = BigInt(bits - counted)
  return { bits, value: (address.value >> ignored) << ignored, length: counted }
}

/** Finds the first of many prefixes that contain an address, with one lookup for each prefix length in use. */
export class PrefixIndex {
  readonly #lengths: { bits: number; ignored: bigint; positions: Map<bigint, number> }[] = []

  /** Makes an index of ranges such as "10.0.0.0/8", for use with `has`. */
  static of(ranges: readonly string[]): PrefixIndex {
    const index = new PrefixIndex()
    for (const prefix of ranges.flatMap((range) => parsePrefix(range) ?? [])) index.add(prefix, 0)
    return index
  }

  add(prefix: Prefix, position: number): void {
    const { bits } = prefix
    const ignored = BigInt(bits - prefix.length)
    let length = this.#lengths.find((known) => known.bits === bits && known.ignored === ignored)
    if (!length) {
      length = { bits, ignored, positions: new Map() }
      this.#lengths.push(length)
    }
    const key = prefix.value >> ignored
    if (!length.positions.has(key)) length.positions.set(key, position)
  }

  has(address: Address): boolean {
    return this.find(address) < Infinity
  }

  /** Returns the lowest position of a prefix that contains the address, or Infinity. */
  find(address: Address): number {
    let first = Infinity
    for (const { bits, ignored, positions } of this.#lengths) {
      if (bits !== address.bits) continue
      first = Math.min(first, positions.get(address.value >> ignored) ?? Infinity)
    }
    return first
  }
}
