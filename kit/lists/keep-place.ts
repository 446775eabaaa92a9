import { Component, type ReactNode, type RefObject } from 'react'
import { itemAt, offsetIn, scrollerOf, viewOf } from './list-view.ts'

interface KeepPlaceProps {
  /** Its items have their index in `data-index`. Placeholders for items that aren't rendered have none. */
  list: RefObject<HTMLElement | null>
  /** Its `current` is set while the list is being scrolled. */
  scrolling: RefObject<unknown>
  children: ReactNode
}

interface Seen {
  item: Element
  top: number
}

/** Keeps the visible items of a list in place while others change. The browser's scroll anchoring isn't enough. */
export class KeepPlace extends Component<KeepPlaceProps> {
  // Only a class component can read the DOM right before it changes.
  override getSnapshotBeforeUpdate(): Seen | null {
    const list = this.props.list.current!
    const { top } = viewOf(list, scrollerOf(list))
    // At the beginning of the list, new items are to come into view.
    if (top < 1) return null
    const item = itemAt(list, top)
    return item ? { item, top: offsetIn(list, item) - top } : null
  }

  override componentDidUpdate(_props: unknown, _state: unknown, seen: Seen | null): void {
    if (!seen?.item.isConnected) return
    const { list, scrolling } = this.props
    const scroller = scrollerOf(list.current!)
    // Setting `scrollTop` would stop a running scroll. Meanwhile the browser's own scroll anchoring has to do.
    if (scrolling.current && getComputedStyle(scroller).overflowAnchor === 'auto') return
    const moved =
      offsetIn(list.current!, seen.item) - viewOf(list.current!, scroller).top - seen.top
    // Smaller differences are rounding errors.
    if (Math.abs(moved) >= 1) scroller.scrollTop += moved
  }

  override render(): ReactNode {
    return this.props.children
  }
}
