/** Gives what `measure` finds while every page is where it rests, however it moves just now. Nothing of that is seen. */
export function measureAtRest<Result>(measure: () => Result): Result {
  const { classList } = document.documentElement
  const wasAtRest = classList.contains('pages-at-rest')
  classList.add('pages-at-rest')
  try {
    return measure()
  } finally {
    classList.toggle('pages-at-rest', wasAtRest)
  }
}
