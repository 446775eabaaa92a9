const controls = new WeakMap<Element, HTMLElement>()

/** The control that an element has the focus for: itself, unless it stands in for a disabled one. */
export function controlOf(focused: HTMLElement): HTMLElement {
  return controls.get(focused) ?? focused
}

/**
 * Focuses a control, also a disabled one. Browsers refuse that, so an element without a function takes the focus in its
 * place, with its name and its outline.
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

/** The visible shape of a control: a native checkbox or radio button may be tiny beside its label. */
export function shapeOf(control: Element): Element {
  return (control.matches('[type=checkbox], [type=radio]') && control.closest('label')) || control
}

function roleOf(control: HTMLElement): string {
  if (control.matches('[type=checkbox], [type=radio]')) return (control as HTMLInputElement).type
  return control.matches('input, textarea') ? 'textbox' : 'button'
}
