/** Returns the result of `measure` as if all page transitions had ended. No frame shows the pages like that. */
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
