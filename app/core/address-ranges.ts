/** Addresses of the device itself and of the networks around it. */
export const privateRanges: readonly string[] = [
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.168.0.0/16',
  '224.0.0.0/4',
  'fc00::/7',
  'fe80::/10',
  'ff00::/8',
]

/** Subtracts address ranges (CIDR) from others. A text that is no range is kept. */
export function subtractRanges(ranges: readonly string[], others: readonly string[]): string[] {
  const taken = others.flatMap((other) => parseRange(other) ?? [])
  return ranges.flatMap((range) => {
    const bits = parseRange(range)
    return bits === undefined ? range : withoutTaken(bits, taken).map(writeRange)
  })
}

/** Halves a range until each part lies either inside or outside the subtracted ranges. */
function withoutTaken(range: string, taken: readonly string[]): string[] {
  if (taken.some((other) => range.startsWith(other))) return []
  const within = taken.filter((other) => other.startsWith(range))
  if (within.length === 0) return [range]
  return ['0', '1'].flatMap((bit) => withoutTaken(range + bit, within))
}

const ipv4 = { mark: '4', separator: '.', radix: 10, width: 8, count: 4 }
const ipv6 = { mark: '6', separator: ':', radix: 16, width: 16, count: 8 }

/** The network prefix of a range in binary, after its address family: "10.0.0.0/8" is "400001010". */
function parseRange(text: string): string | undefined {
  const [, address, length] = /^([\da-f:]+|[\d.]+)\/(\d+)$/i.exec(text) ?? []
  if (!address) return undefined
  const { mark, separator, radix, width, count } = address.includes(':') ? ipv6 : ipv4
  const [head = [], tail = []] = address.split('::').map((part) => part.split(separator))
  const missing = address.includes('::') ? count - head.length - tail.length : 0
  const texts = [...head, ...Array<string>(Math.max(missing, 0)).fill('0'), ...tail]
  const numbers = texts.map((number) => parseInt(number || '0', radix))
  const isAddress = numbers.length === count && numbers.every((number) => number < 2 ** width)
  if (!isAddress || Number(length) > count * width) return undefined
  const bits = numbers.map((number) => number.toString(2).padStart(width, '0')).join('')
  return mark + bits.slice(0, Number(length))
}

function writeRange(range: string): string {
  const { separator, radix, width, count } = range.startsWith(ipv6.mark) ? ipv6 : ipv4
  const bits = range.slice(1).padEnd(count * width, '0')
  const numbers = Array.from({ length: count }, (_, index) =>
    parseInt(bits.slice(index * width, (index + 1) * width), 2).toString(radix),
  )
  return `${numbers.join(separator)}/${range.length - 1}`
}
