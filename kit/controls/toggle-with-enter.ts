import type { KeyboardEvent } from 'react'

/** Lets Enter do what the space bar does in a checkbox. Browsers would send the form instead. */
export function toggleWithEnter(event: KeyboardEvent<HTMLInputElement>): void {
  if (event.key !== 'Enter') return
  event.preventDefault()
  event.currentTarget.click()
}
