const controls = new WeakMap<Element, HTMLElement>()

/** The control that an element has the focus for: itself, unless it stands in for a disabled one. */
export function controlOf(focused: HTMLElement): HTMLElement {
  return controls.get(focused) ?? focused
}

/**
 * Gives a control the focus, also one that is disabled. The browser refuses that, so something stands in for it, which
 * has its name and its outline and does nothing.
 */
export function focusControl(control: HTMLElement): void {
  const options = { preventScroll: true, focusVisible: true }
  if (!control.matches(':disabled')) return control.focus(options)

  const standIn = document.createElement('span')
  const { labels } = control as HTMLButtonElement
  standIn.tabIndex = -1
  standIn.role = control.role ?? roleOf(control)
  standIn.ariaDisabled = 'true'
  standIn.ariaLabel = control.ariaLabel ?? (labels[0] ?? control).textContent
  Object.assign(standIn.style, { position: 'absolute', pointerEvents: 'none' })
  controls.set(standIn, control)
  const home = control.closest('.route, .theme') ?? document.body
  home.append(standIn)

  const cover = () => {
    const shape = shapeOf(control)
    Object.assign(standIn.style, { left: '0', top: '0' })
    const [origin, { x, y, width, height }] = [standIn, shape].map((box) =>
      box.getBoundingClientRect(),
    ) as [DOMRect, DOMRect]
    Object.assign(standIn.style, {
      left: `${x - origin.x}px`,
      top: `${y - origin.y}px`,
      width: `${width}px`,
      height: `${height}px`,
      borderRadius: getComputedStyle(shape).borderRadius,
    })
  }
  const changes = new MutationObserver(() => {
    if (!control.isConnected) standIn.blur()
    else if (!control.matches(':disabled')) control.focus(options)
  })
  const leave = () => {
    listening.abort()
    changes.disconnect()
    standIn.remove()
  }
  const listening = new AbortController()
  const { signal } = listening
  changes.observe(home, { subtree: true, childList: true, attributeFilter: ['disabled'] })
  for (const type of ['scroll', 'resize']) addEventListener(type, cover, { capture: true, signal })
  standIn.addEventListener('blur', () => queueMicrotask(leave), { signal })
  cover()
  standIn.focus(options)
}

/** What a person sees of a control: the native one in a row or a chip may be tiny. */
export function shapeOf(control: Element): Element {
  return (control.matches('[type=checkbox], [type=radio]') && control.closest('label')) || control
}

function roleOf(control: HTMLElement): string {
  if (control.matches('[type=checkbox], [type=radio]')) return (control as HTMLInputElement).type
  return control.matches('input, textarea') ? 'textbox' : 'button'
}
