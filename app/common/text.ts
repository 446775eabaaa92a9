/** Returns the first text that isn't blank, trimmed; an empty text when there is none. */
export function takeFirstValid(...texts: readonly (string | null | undefined)[]): string {
  return texts.map((text) => text?.trim()).find(Boolean) ?? ''
}

/** Formats a count. An implausible one becomes a dash, such as -1 that was sent as an unsigned 64-bit number. */
export const formatCount = (count: number): string =>
  Number.isSafeInteger(Math.trunc(count)) ? String(count) : '—'

/** Whether the text has no visible characters. */
export const isBlank = (text: string): boolean =>
  /^[\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]*$/u.test(text)

/** Truncates a text to this number of UTF-16 code units, without splitting a surrogate pair. */
export function take(text: string, length: number): string {
  return text.length <= length ? text : text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
}
