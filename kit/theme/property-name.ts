/** The custom property that carries a value of the theme: `--on-surface` for `onSurface`. */
export function propertyName(...words: string[]): string {
  const kebabCase = words.join('-').replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
  return `--${kebabCase}`
}
