/** The `ref` of something that a person must see when it comes. On a phone, it may come beyond the edge of the screen. */
export function reveal(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' })
}
