/** The lines of text in a plan's description, which is HTML: its list items, or else its paragraphs. */
export function parsePlanBenefits(content: string | null): readonly string[] {
  const html = content ?? ''
  const items = Array.from(html.matchAll(listItemPattern), ([, item = '']) => plainText(item))
  const lines = items.some(Boolean) ? items : plainText(html).split('\n')
  return lines.map((line) => line.trim()).filter(Boolean)
}

const listItemPattern = /<li[^>]*>(.*?)<\/li>/gis
const lineBreakPattern = /<(br|\/p|\/div|\/li|\/ul)[^>]*>/gi
const tagPattern = /<[^>]+>/g

const plainText = (html: string): string =>
  html
    .replace(lineBreakPattern, '\n')
    .replace(tagPattern, '')
    .replaceAll('&nbsp;', ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .trim()
