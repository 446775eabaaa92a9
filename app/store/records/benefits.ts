/** Converts a plan's HTML description to lines of text: its list items or, without any, its paragraphs. */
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
