import type { BaseNavigator } from './base-navigator.tsx'

// Module state, since a window has only one history.
let followed: BaseNavigator | undefined
/** The depth of the current history entry: there is one entry for each step back. */
let depth = 0
/** The depth that the browser has been sent to, until its `popstate` event. */
let destination: number | undefined

/**
 * Lets the browser's back button close open routes one by one, until the function it returns is called. Each history
 * entry stores its depth, also for a reload.
 */
export function followHistory(navigator: BaseNavigator): () => void {
  followed = navigator
  const unfollow = navigator.follow(() => {
    // Of several navigators side by side, as in the gallery, the one that changed last counts.
    followed = navigator
    syncHistory()
  })
  // Never removed, as the browser may still be on its way to an entry.
  addEventListener('popstate', arrive)
  depth = depthOf(history.state)
  syncHistory()
  return () => {
    unfollow()
    if (followed === navigator) followed = undefined
  }
}

function syncHistory(): void {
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

/** Uses the Navigation API where it exists, since `history.go` also counts entries that iframes have added. */
function sendBack(steps: number): void {
  const index = (window.navigation?.currentEntry?.index ?? -1) - steps
  const entry = window.navigation?.entries()[index]
  // Rejects when the person has navigated elsewhere meanwhile.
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
  syncHistory()
}

/** Goes back to a depth, or as far as no guard objects. */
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
