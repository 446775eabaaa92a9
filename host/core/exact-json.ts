/** Reads JSON, and lets the caller see each number as it was written: more digits than a number holds may count. */
export function parseWithDigits(
  text: string,
  readNumber: (written: string, value: number) => unknown,
): unknown {
  return JSON.parse(text, (_key, value, context?: { source: string }) =>
    typeof value === 'number' ? readNumber(context?.source ?? '', value) : value,
  )
}
