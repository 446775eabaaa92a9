import type { BaseNavigator } from './base-navigator.tsx'

// Module state, since a window has only one history.
let followed: BaseNavigator | undefined
/** The depth of the current history entry: there is one entry for each step back. */
let depth = 0
/** The depth that the browser has been sent to, until its `popstate` event. */
let destination: number | undefined
let goingBack: ReturnType<typeof setTimeout> | undefined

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
  addEventListener('beforeunload', waitForNextPage)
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
  // While Chromium goes back, it tells screen readers nothing. They first need to hear where the focus has gone.
  if (depth > followed.stepsBack) goingBack ??= setTimeout(sendBack, 250)
}

/** Uses the Navigation API where it exists, since `history.go` also counts entries that iframes have added. */
function sendBack(): void {
  goingBack = undefined
  if (!followed || depth <= followed.stepsBack) return
  destination = followed.stepsBack
  const steps = depth - destination
  const index = (window.navigation?.currentEntry?.index ?? -1) - steps
  const entry = window.navigation?.entries()[index]
  // Rejects when the person has navigated elsewhere meanwhile.
  if (entry) navigation.traverseTo(entry.key).committed?.catch(() => {})
  else history.go(-steps)
}

/** A reload or a link that the person has just followed would be cancelled by a step back. */
function waitForNextPage(): void {
  clearTimeout(goingBack)
  goingBack = setTimeout(sendBack, 10_000)
}

function arrive({ state }: PopStateEvent): void {
  const steps = depth - depthOf(state)
  depth -= steps
  if (depth !== destination) {
    // A person goes back from what they see, also while the entry of what has just closed is still there.
    const end = followed && destination === undefined ? followed.stepsBack - steps : depth
    destination = depth
    goBackTo(end)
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
