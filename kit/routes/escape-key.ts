import type { BaseNavigator } from './base-navigator.tsx'

/** Lets the Escape key close the sheet or dialog on top, until the function it returns is called. */
export function takeEscape(navigator: BaseNavigator): () => void {
  const press = (event: KeyboardEvent) => {
    // It ends other things too, such as the composition of a character. Those prevent its default.
    const isTaken = event.defaultPrevented || event.isComposing || event.repeat
    const { innermost } = navigator.top
    if (event.key === 'Escape' && !isTaken && innermost.kind !== 'page') void innermost.goBack()
  }
  addEventListener('keydown', press)
  return () => removeEventListener('keydown', press)
}
