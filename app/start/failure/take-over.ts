/** Starts afresh: what this page knew may no longer be true. */
export function takeOver(): void {
  history.replaceState({ takeOver: true }, '')
  location.reload()
}

/** Whether this page was loaded to take over. Another reload asks again. */
export function isTakingOver(): boolean {
  const takesOver = history.state?.takeOver === true
  history.replaceState(null, '')
  return takesOver
}
