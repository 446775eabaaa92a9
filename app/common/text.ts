/** The first of the texts that isn't blank, trimmed; an empty text when there is none. */
export function takeFirstValid(...texts: readonly (string | null | undefined)[]): string {
  return texts.map((text) => text?.trim()).find(Boolean) ?? ''
}

/** The beginning of a text, at most so many code units; a character of two is never halved. */
export function take(text: string, length: number): string {
  return text.length <= length ? text : text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
}
