/** Markup that is known to be safe. Call the constructor only with text that contains no input. */
export class Html {
  readonly text: string

  constructor(text: string) {
    this.text = text
  }
}

/** What `html` takes between its tags. False, null and undefined become nothing. */
export type Content = Html | string | number | false | null | undefined | readonly Content[]

/** Escapes every text that is put in: it is safe between tags and within the quotes of an attribute, not in a script. */
export const html = (parts: TemplateStringsArray, ...contents: Content[]): Html =>
  new Html(String.raw({ raw: parts }, ...contents.map(write)))

function write(content: Content): string {
  if (content instanceof Html) return content.text
  if (content === false || content === null || content === undefined) return ''
  if (typeof content === 'object') return content.map(write).join('')
  return String(content).replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}
