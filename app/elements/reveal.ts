/** The `ref` of something that a person must see when it comes. On a phone, the bill above it fills the screen. */
export function reveal(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' })
}
