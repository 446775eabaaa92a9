import { formatCount } from '../common/text.ts'

/** The types of a message's arguments, in the order of their numbers. A plural form requires a number. */
export type MessageArguments<
  Message extends string,
  Found extends unknown[] = [],
> = Message extends `${string}{${Next<Found>}, plural,${string}`
  ? MessageArguments<Message, [...Found, number]>
  : Message extends `${string}{${Next<Found>}}${string}`
    ? MessageArguments<Message, [...Found, string | number]>
    : Found

type Next<Found extends unknown[]> = [...Found, unknown]['length'] & number

const argument = /\{(\d)(?:, plural,((?: \w+\{[^{}]*\})+))?\}/g
const pluralForm = / (\w+)\{([^{}]*)\}/g

export function formatMessage(
  message: string,
  args: readonly (string | number)[],
  rules: Intl.PluralRules,
): string {
  return message.replace(argument, (_, number: string, forms?: string) => {
    const value = args[Number(number) - 1]
    if (forms) return choosePluralForm(forms, Number(value), rules)
    return typeof value === 'number' ? formatCount(value) : String(value)
  })
}

function choosePluralForm(forms: string, count: number, rules: Intl.PluralRules): string {
  const texts = new Map(Array.from(forms.matchAll(pluralForm), ([, name, text]) => [name, text]))
  // The form "one" is for exactly 1, even in languages without a singular.
  const text = texts.get(count === 1 ? 'one' : rules.select(count)) ?? texts.get('other') ?? ''
  return text.replaceAll('#', formatCount(count))
}
