/** Whether the pressed element handles drags itself: a slider, a field, or text that a mouse selects. */
export function isForThePressed(press: PointerEvent): boolean {
  const pressed = press.target as Element
  if (pressed.closest('input, textarea, select, [contenteditable]')) return true
  return press.pointerType === 'mouse' && isOnText(pressed, press) && isSelectable(pressed)
}

/** The control that a click on the element would activate. */
export function controlAround(element: EventTarget | null): Element | null {
  return (element as Element | null)?.closest('a, button, label, summary, .pressable') ?? null
}

/** CSS `:active` lasts as long as the button is down. Keeps a control that is dragged or ignored from looking pressed. */
export function unpress({ target }: PointerEvent, until: AbortSignal): void {
  const control = (target as Element).closest('.pressable')
  control?.toggleAttribute('data-dragged', true)
  until.addEventListener('abort', () => control?.removeAttribute('data-dragged'))
}

function isOnText(element: Element, { clientX: x, clientY: y }: PointerEvent): boolean {
  // In pixels: a press just beside the first letter, or between two lines, is meant for the text.
  const near = 4
  const range = new Range()
  return [...element.childNodes].some((node) => {
    if (!(node instanceof Text)) return false
    range.selectNodeContents(node)
    return [...range.getClientRects()].some(
      ({ left, right, top, bottom }) =>
        x > left - near && x < right + near && y > top - near && y < bottom + near,
    )
  })
}

/** Not every browser's computed style includes an inherited `user-select`. */
function isSelectable(element: Element | null): boolean {
  if (!element) return true
  const style = getComputedStyle(element)
  const own = style.userSelect || style.getPropertyValue('-webkit-user-select')
  return own === 'auto' ? isSelectable(element.parentElement) : own !== 'none'
}
