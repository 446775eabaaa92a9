import type { Provider } from './provider.ts'

/** One provider for each content of the arguments, which are plain values or records of them. */
export function family<Args extends readonly unknown[], P extends Provider<unknown>>(
  describe: (...args: Args) => P,
): (...args: Args) => P {
  const name = `${++families}`
  return (...args) => {
    const provider = describe(...args)
    provider.key = name + textOf(args)
    return provider
  }
}

let families = 0

/** Differs whenever the content does. */
function textOf(value: unknown): string {
  if (typeof value === 'string') return JSON.stringify(value)
  if (typeof value === 'bigint') return `${value}n`
  if (Array.isArray(value)) return `[${value.map(textOf).join()}]`
  if (typeof value === 'function' || (typeof value === 'object' && value !== null)) {
    if (Object.getPrototypeOf(value) !== Object.prototype) {
      throw new TypeError('A family tells its members apart by plain values only.')
    }
    const members = Object.entries(value).filter(([, member]) => member !== undefined)
    return `{${members
      .map(([name, member]) => `${JSON.stringify(name)}:${textOf(member)}`)
      .sort()
      .join()}}`
  }
  return String(value)
}
