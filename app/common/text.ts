/** The first of the texts that isn't blank, trimmed; an empty text when there is none. */
export function takeFirstValid(...texts: readonly (string | null | undefined)[]): string {
  return texts.map((text) => text?.trim()).find(Boolean) ?? ''
}

/** The digits of a count. A dash for one that can't be right, such as -1 that was sent as an unsigned 64-bit number. */
export const formatCount = (count: number): string =>
  Number.isSafeInteger(Math.trunc(count)) ? String(count) : '—'

/** Whether a person would see nothing of it. */
export const isBlank = (text: string): boolean =>
  /^[\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]*$/u.test(text)

/** The beginning of a text, at most so many code units; a character of two is never halved. */
export function take(text: string, length: number): string {
  return text.length <= length ? text : text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
}
