/** An exact number: its units, divided by ten to the power of its scale. */
export interface PlatformAgentDecimal {
  readonly units: bigint
  readonly scale: number
}

export const PlatformAgentDecimal = {
  /** Takes digits with at most one point between them, and fails on anything else. */
  parse(text: string): PlatformAgentDecimal {
    const [, whole, fraction = ''] = /^(\d+)(?:\.(\d+))?$/.exec(text.trim()) ?? []
    const units = whole === undefined ? null : BigInt(whole + fraction)
    if (units === null || units >= 2n ** 63n) throw new SyntaxError('Invalid decimal')
    return { units, scale: fraction.length }
  },
}

export const denominator = ({ scale }: PlatformAgentDecimal): bigint => 10n ** BigInt(scale)

/** Its whole hundredths. */
export const cents = (decimal: PlatformAgentDecimal): bigint =>
  (decimal.units * 100n) / denominator(decimal)
