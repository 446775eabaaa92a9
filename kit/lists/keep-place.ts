import { Component, type ReactNode, type RefObject } from 'react'
import { itemAt, offsetIn, scrollerOf, viewOf } from './list-view.ts'

interface KeepPlaceProps {
  /** Its items have their index in `data-index`. What stands for items that aren't drawn has none. */
  list: RefObject<HTMLElement | null>
  /** Holds something while it is being scrolled. */
  scrolling: RefObject<unknown>
  children: ReactNode
}

interface Seen {
  item: Element
  top: number
}

/** Keeps what a person sees of a list where it is while other items change. Browsers do so too, but not always. */
export class KeepPlace extends Component<KeepPlaceProps> {
  // Only a class can look at the page right before it changes.
  override getSnapshotBeforeUpdate(): Seen | null {
    const list = this.props.list.current!
    const { top } = viewOf(list, scrollerOf(list))
    // Who sees the beginning sees what comes there.
    if (top < 1) return null
    const item = itemAt(list, top)
    return item ? { item, top: offsetIn(list, item) - top } : null
  }

  override componentDidUpdate(_props: unknown, _state: unknown, seen: Seen | null): void {
    if (!seen?.item.isConnected) return
    const { list, scrolling } = this.props
    const scroller = scrollerOf(list.current!)
    // It would stop a scroll under way, and what flies by can't be held.
    if (scrolling.current && getComputedStyle(scroller).overflowAnchor === 'auto') return
    const moved =
      offsetIn(list.current!, seen.item) - viewOf(list.current!, scroller).top - seen.top
    // Less is only how places are rounded.
    if (Math.abs(moved) >= 1) scroller.scrollTop += moved
  }

  override render(): ReactNode {
    return this.props.children
  }
}
