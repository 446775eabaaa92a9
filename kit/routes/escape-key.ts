import type { BaseNavigator } from './base-navigator.tsx'

/** Lets the Escape key close the sheet or dialog on top, until the function it returns is called. */
export function takeEscape(navigator: BaseNavigator): () => void {
  const press = (event: KeyboardEvent) => {
    // Escape may have been handled already, or cancel the composition of a character.
    const isTaken = event.defaultPrevented || event.isComposing || event.repeat
    const { innermost } = navigator.top
    if (event.key === 'Escape' && !isTaken && innermost.kind !== 'page') void innermost.goBack()
  }
  addEventListener('keydown', press)
  return () => removeEventListener('keydown', press)
}
