/** Parses JSON, and passes each number to the caller as it was written too, since it may have too many digits. */
export function parseWithDigits(
  text: string,
  readNumber: (written: string, value: number) => unknown,
): unknown {
  return JSON.parse(text, (_key, value, context?: { source: string }) =>
    typeof value === 'number' ? readNumber(context?.source ?? '', value) : value,
  )
}
