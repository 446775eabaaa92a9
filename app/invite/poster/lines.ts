/** Breaks a text into lines that fit, as a canvas does not. Where there would be too many, the last ends in an ellipsis. */
export function breakLines(
  text: string,
  fits: (line: string) => boolean,
  most = Infinity,
): string[] {
  const lines: string[] = []
  for (const paragraph of text.split('\n')) {
    let line = ''
    // A word that no line holds is broken anywhere.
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
  if (lines.length > most) {
    const letters = lettersOf(lines[most - 1]!)
    while (letters.length > 0 && !fits(`${letters.join('')}…`)) letters.pop()
    lines.splice(most - 1, Infinity, `${letters.join('').trimEnd()}…`)
  }
  return lines.map((line) => line.trimEnd())
}

/** Each with the signs and blanks after it, with which no line begins. */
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
