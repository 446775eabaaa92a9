/** Reloads the page to take over from the other one. This page's state may be outdated. */
export function takeOver(): void {
  history.replaceState({ takeOver: true }, '')
  location.reload()
}

/** Whether `takeOver` has loaded this page. A further reload doesn't take over. */
export function isTakingOver(): boolean {
  const takesOver = history.state?.takeOver === true
  history.replaceState(null, '')
  return takesOver
}
