import { type Key, memo, type ReactNode } from 'react'
import { KeepPlace } from './keep-place.ts'
import { useDrawnItems } from './use-drawn-items.ts'
import './lumira-list.css'

interface LumiraListProps {
  itemCount: number
  /** Renders an item. Items are memoised: pass another function to render them again. */
  itemBuilder: (index: number) => ReactNode
  /** Identifies an item. With it, the scroll position is kept when items are added or removed above. */
  itemKey?: (index: number) => Key
  /** Pixels between two items. */
  separatorExtent?: number
  /** The height of every item whose text, which a person may have enlarged, doesn't need more. */
  itemExtent?: number
  /** The item that is in view at first. */
  initialIndex?: number
  /** Called once when the end comes within half a view, and again if it still is after the length has changed. */
  onNearEnd?: () => void
}

/**
 * A virtualised list of any length, in the scroll container around it. It renders the items in view at once, and a
 * hundred before and after them when the page is idle. So scrolling meets no blank, and the keyboard, a screen
 * reader and a search in the page find what is near.
 */
export function LumiraList(props: LumiraListProps) {
  const { itemCount, itemBuilder, itemKey, separatorExtent = 0, itemExtent, initialIndex } = props
  const { list, scrolling, indices, extents } = useDrawnItems(
    itemCount,
    itemKey,
    initialIndex,
    props.onNearEnd,
  )

  const children: ReactNode[] = []
  let next = 0
  for (const index of [...indices, itemCount]) {
    if (index > next) {
      const height = extents.offsetForIndex(index) - extents.offsetForIndex(next)
      children.push(<li key={`from ${next}`} className="skipped" aria-hidden style={{ height }} />)
    }
    if (index < itemCount) {
      children.push(
        <Item
          key={itemKey ? itemKey(index) : index}
          index={index}
          itemCount={itemCount}
          itemBuilder={itemBuilder}
          height={itemExtent}
          gap={index < itemCount - 1 ? separatorExtent : 0}
        />,
      )
    }
    next = index + 1
  }
  return (
    <KeepPlace list={list} scrolling={scrolling}>
      <ul ref={list} className="lumira-list" role="list">
        {children}
      </ul>
    </KeepPlace>
  )
}

interface ItemProps {
  index: number
  itemCount: number
  itemBuilder: (index: number) => ReactNode
  height: number | undefined
  gap: number
}

const Item = memo(function Item({ index, itemCount, itemBuilder, height, gap }: ItemProps) {
  return (
    <li
      data-index={index}
      aria-posinset={index + 1}
      aria-setsize={itemCount}
      style={{ minHeight: height, paddingBottom: gap }}
    >
      {itemBuilder(index)}
    </li>
  )
})
