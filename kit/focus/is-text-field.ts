/** Whether an element has a caret, which keys move. */
export function isTextField(target: unknown): target is HTMLInputElement | HTMLTextAreaElement {
  if (target instanceof HTMLTextAreaElement) return true
  return (
    target instanceof HTMLInputElement && !/^(checkbox|radio|range|color|button)$/.test(target.type)
  )
}

export function isEditable(target: unknown): target is HTMLInputElement | HTMLTextAreaElement {
  return isTextField(target) && !target.readOnly
}
