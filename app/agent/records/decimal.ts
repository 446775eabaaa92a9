/** An exact decimal number: `units` / 10 ** `scale`. */
export interface PlatformAgentDecimal {
  readonly units: bigint
  readonly scale: number
}

export const PlatformAgentDecimal = {
  /** Parses digits with an optional decimal point between them. Throws on anything else. */
  parse(text: string): PlatformAgentDecimal {
    const [, whole, fraction = ''] = /^(\d+)(?:\.(\d+))?$/.exec(text.trim()) ?? []
    const units = whole === undefined ? null : BigInt(whole + fraction)
    if (units === null || units >= 2n ** 63n) throw new SyntaxError('Invalid decimal')
    return { units, scale: fraction.length }
  },
}

export const denominator = ({ scale }: PlatformAgentDecimal): bigint => 10n ** BigInt(scale)

/** The number in hundredths, rounded down. */
export const cents = (decimal: PlatformAgentDecimal): bigint =>
  (decimal.units * 100n) / denominator(decimal)
