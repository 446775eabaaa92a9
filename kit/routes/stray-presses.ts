/**
 * Keeps presses that aren't meant for the view of a route from doing anything, until the function it returns is called:
 * the second half of the double click that opened it, and whatever would take the keyboard from its panel.
 */
export function dropStrayPresses(layer: HTMLElement, panel: HTMLElement): () => void {
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true }
  let wasPressed = false
  const press = (event: MouseEvent) => {
    wasPressed ||= event.detail < 2
    if (!wasPressed || !panel.contains(event.target as Node)) event.preventDefault()
  }
  const click = (event: MouseEvent) => {
    if (wasPressed || event.detail < 2) return
    event.preventDefault()
    event.stopPropagation()
  }
  layer.addEventListener('mousedown', press, options)
  layer.addEventListener('click', click, options)
  return () => listening.abort()
}
