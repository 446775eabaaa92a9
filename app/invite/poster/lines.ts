/** Wraps a text for a canvas. If there are more than `maxLines`, the last one ends with an ellipsis. */
export function breakLines(
  text: string,
  fits: (line: string) => boolean,
  maxLines = Infinity,
): string[] {
  const lines: string[] = []
  for (const paragraph of text.split('\n')) {
    let line = ''
    // A word that is too long for a line can break after any character.
    for (const piece of wordsOf(paragraph).flatMap((word) =>
      fits(word.trimEnd()) ? word : lettersOf(word),
    )) {
      if (line !== '' && !fits((line + piece).trimEnd())) {
        lines.push(line)
        line = ''
      }
      line += piece
    }
    lines.push(line)
  }
  if (lines.length > maxLines) {
    const letters = lettersOf(lines[maxLines - 1]!)
    while (letters.length > 0 && !fits(`${letters.join('')}…`)) letters.pop()
    lines.splice(maxLines - 1, Infinity, `${letters.join('').trimEnd()}…`)
  }
  return lines.map((line) => line.trimEnd())
}

/** Splits a text into words, each with the punctuation and spaces after it, since no line may begin with those. */
function wordsOf(text: string): string[] {
  const words: string[] = []
  for (const { segment, isWordLike } of new Intl.Segmenter(undefined, {
    granularity: 'word',
  }).segment(text)) {
    words.push(isWordLike ? segment : (words.pop() ?? '') + segment)
  }
  return words
}

const lettersOf = (text: string) =>
  Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
