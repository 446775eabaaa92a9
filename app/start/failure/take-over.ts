/** Reloads the page to take over from the other one. This page's state may be outdated. */
export function takeOver(): void {
  history.replaceState({ ...history.state, takeOver: true }, '')
  location.reload()
}

/** Whether `takeOver` has loaded this page. A further reload doesn't take over. */
export function isTakingOver(): boolean {
  const { takeOver, ...others } = history.state ?? {}
  // The others tell how many steps back the page had before it was loaded anew.
  history.replaceState(others, '')
  return takeOver === true
}
