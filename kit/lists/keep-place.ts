import { Component, type ReactNode, type RefObject } from 'react'
import { scrollerOf, topOf, viewOf } from './list-view.ts'

interface KeepPlaceProps {
  /** Its items have their index in `data-index`. What stands for items that aren't drawn has none. */
  list: RefObject<HTMLElement | null>
  children: ReactNode
}

/** An item in view and where it was, or the end of the list where that is not drawn yet. */
type Seen = { item: Element; top: number } | 'end'

/** Keeps what a person sees of a list where it is while other items change, as browsers do for most changes. */
export class KeepPlace extends Component<KeepPlaceProps> {
  // Only a class can look at the page right before it changes.
  override getSnapshotBeforeUpdate(): Seen | null {
    const list = this.props.list.current!
    const scroller = scrollerOf(list)
    const { top } = viewOf(list, scroller)
    if (top <= 0) return null
    const { scrollTop, scrollHeight, clientHeight } = scroller
    const isAtEnd = scrollTop + clientHeight > scrollHeight - 1
    if (isAtEnd && !list.lastElementChild?.matches('[data-index]')) return 'end'
    const edge = topOf(list) + top
    const item = [...list.querySelectorAll(':scope > [data-index]')].find(
      (one) => one.getBoundingClientRect().bottom > edge,
    )
    return item ? { item, top: topOf(item) } : null
  }

  override componentDidUpdate(_props: unknown, _state: unknown, seen: Seen | null): void {
    const scroller = scrollerOf(this.props.list.current!)
    if (seen === 'end') scroller.scrollTop = scroller.scrollHeight
    else if (seen?.item.isConnected) scroller.scrollTop += topOf(seen.item) - seen.top
  }

  override render(): ReactNode {
    return this.props.children
  }
}
