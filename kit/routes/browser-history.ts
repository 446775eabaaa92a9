import type { BaseNavigator } from './base-navigator.tsx'

// There is one history, whoever follows it.
let followed: BaseNavigator | undefined
/** How deep the browser is: its history has an entry for each step that leads back. */
let depth = 0
/** Where we have sent the browser, which goes there in its own time. */
let destination: number | undefined

/**
 * Lets the browser's way back close what is open, one after another, until the function it returns is called. Each entry
 * of the history knows its depth, also when the page is loaded anew.
 */
export function followHistory(navigator: BaseNavigator): () => void {
  followed = navigator
  const unfollow = navigator.follow(() => {
    // Of several side by side, as in the gallery, it is the one in use.
    followed = navigator
    keepUp()
  })
  // Stays, as the browser may be on its way.
  addEventListener('popstate', arrive)
  depth = depthOf(history.state)
  keepUp()
  return () => {
    unfollow()
    if (followed === navigator) followed = undefined
  }
}

function keepUp(): void {
  if (!followed || destination !== undefined) return
  while (depth < followed.stepsBack) {
    depth++
    history.pushState({ ...history.state, depth }, '')
  }
  if (depth > followed.stepsBack) {
    destination = followed.stepsBack
    sendBack(depth - destination)
  }
}

/** Counts the page's own entries where the browser can: a frame within it may have added others. */
function sendBack(steps: number): void {
  const index = (window.navigation?.currentEntry?.index ?? -1) - steps
  const entry = window.navigation?.entries()[index]
  // It fails when the person has gone elsewhere meanwhile.
  if (entry) navigation.traverseTo(entry.key).committed?.catch(() => {})
  else history.go(-steps)
}

function arrive({ state }: PopStateEvent): void {
  depth = depthOf(state)
  if (depth !== destination) {
    destination = depth
    goBackTo(depth)
  }
  destination = undefined
  keepUp()
}

/** Goes as far as nothing objects. */
function goBackTo(end: number): void {
  for (
    let before = Infinity;
    followed && followed.stepsBack > end && followed.stepsBack < before;
  ) {
    before = followed.stepsBack
    void followed.goBack()
  }
}

function depthOf(state: { depth?: number } | null): number {
  return state?.depth ?? 0
}
