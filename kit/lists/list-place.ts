/** What a person sees of a long list, and how it stays in place. An item that is drawn has its index in `data-index`. */
export class ListPlace {
  readonly scroller: Element
  readonly #list: Element
  #item: Element | null = null
  /** Where the item is in all that scrolls. */
  #offset = 0
  #scrollTop: number | undefined
  #browserKeepsIt = false
  #endIsUnknown = false

  constructor(list: Element) {
    this.#list = list
    this.scroller = scrollerOf(list)
  }

  /** The part of the list that is in view, in pixels from where the list begins. */
  view(): { top: number; bottom: number } {
    const top = Math.max(0, topOf(this.scroller)) - topOf(this.#list)
    return { top, bottom: top + this.scroller.clientHeight }
  }

  /** Notes where an item is. It has to be one in view. */
  note(index: number): void {
    const { scrollTop, scrollHeight, clientHeight } = this.scroller
    this.#item = this.#itemAt(index)
    this.#offset = this.#item ? topOf(this.#item) + scrollTop : 0
    // A browser chooses what it keeps in place when it scrolls, and finds nothing where nothing is drawn yet.
    if (scrollTop !== this.#scrollTop) this.#browserKeepsIt = this.#item !== null
    this.#scrollTop = scrollTop
    const isAtEnd = scrollTop > 0 && scrollTop + clientHeight > scrollHeight - 1
    this.#endIsUnknown = isAtEnd && !this.#list.lastElementChild?.matches('[data-index]')
  }

  /** Brings the item back to where it was in view, after a change of the list. */
  keep(): void {
    const { scroller } = this
    if (this.#endIsUnknown) {
      scroller.scrollTop = scroller.scrollHeight
    } else if (this.#item?.isConnected && scroller.scrollTop > 0) {
      const isKept = this.#browserKeepsIt && getComputedStyle(scroller).overflowAnchor === 'auto'
      if (!isKept) scroller.scrollTop += topOf(this.#item) + scroller.scrollTop - this.#offset
    }
  }

  /** Scrolls an item into view, a little above the middle. */
  show(index: number): void {
    const item = this.#itemAt(index)
    if (!item) return
    const { top, bottom } = this.view()
    const { height } = item.getBoundingClientRect()
    this.scroller.scrollTop += topOf(item) - topOf(this.#list) - top - 0.4 * (bottom - top - height)
  }

  #itemAt(index: number): Element | null {
    return this.#list.querySelector(`:scope > [data-index="${index}"]`)
  }
}

function topOf(element: Element): number {
  return element.getBoundingClientRect().top
}

function scrollerOf(element: Element): Element {
  let parent = element.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) {
    parent = parent.parentElement
  }
  return parent ?? document.documentElement
}
