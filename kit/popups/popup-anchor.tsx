import {
  type MouseEvent,
  type ReactNode,
  type Ref,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { pictureOf } from '../controls/picture.ts'
import { restingBounds } from '../controls/press/elastic-press.ts'
import { isDisabled } from '../controls/use-disabling.ts'
import { moveFocus } from '../focus/focus-moved-by-key.ts'
import { useRoute } from '../routes/route-context.ts'
import { isElevated } from '../theme/theme.tsx'
import { openOnPress } from './anchor-press.ts'
import { showAnchoredPopup } from './anchored-popup.tsx'
import { MenuState } from './menu-state.ts'
import type { PopupPlacement } from './placement.ts'
import type { Popup } from './popup.ts'
import { PopupMenu } from './popup-menu.tsx'
import type { PopupMenuItem } from './popup-menu-item.ts'

interface PopupAnchorProps {
  items: readonly PopupMenuItem[]
  placement?: PopupPlacement
  /** Whether the button has no surface of its own. */
  bareSource?: boolean
  /** Lets other controls open the same menu, such as the row around the button. */
  ref?: Ref<{ open(): void }>
  /** One button, without a click handler of its own. */
  children: ReactNode
}

/** Makes a button open a menu, which grows out of it on the press itself: the same finger can slide on to a row. */
export function PopupAnchor(props: PopupAnchorProps) {
  const { items, placement = 'overAnchorEnd', bareSource = false, ref, children } = props
  const { route } = useRoute()
  const anchor = useRef<HTMLSpanElement>(null)
  const [shown, setShown] = useState<MenuState>()
  const latest = useRef<Popup>(undefined)

  const open = (): Popup | undefined => {
    const button = buttonIn(anchor.current)
    if (!button || isDisabled(button)) return
    if (latest.current) {
      const { route: former } = latest.current
      if (!former?.isLeaving) return
      // Skips the rest of the former popup's closing animation.
      former.presence.jumpTo(0)
      button.removeAttribute('data-lifted')
    }
    const menu = new MenuState(items)
    const label = button.ariaLabel ?? button.textContent
    const options = { placement, bareSource, elevated: isElevated(button), ...sourceOf(button) }
    // The focus returns to the button when the popup closes.
    moveFocus(button)
    setShown(menu)
    button.toggleAttribute('data-lifted', options.sourceImage !== undefined)
    const popup = showAnchoredPopup(
      route.navigator,
      (close) => <PopupMenu menu={menu} label={label} onPicked={close} />,
      options,
      () => {
        if (latest.current !== popup) return
        latest.current = undefined
        setShown(undefined)
        button.removeAttribute('data-lifted')
      },
    )
    latest.current = popup
    return popup
  }
  const openByPress = useEffectEvent(open)
  useImperativeHandle(ref, () => ({ open }))
  useLayoutEffect(() => openOnPress(anchor.current!, () => openByPress()), [])
  useLayoutEffect(() => shown?.setItems(items), [shown, items])
  useLayoutEffect(() => {
    const button = buttonIn(anchor.current)
    if (button) Object.assign(button, { ariaHasPopup: 'menu', ariaExpanded: `${!!shown}` })
  })

  const click = (event: MouseEvent) => {
    event.stopPropagation()
    event.preventDefault()
    // For clicks by keyboard, and by a mouse that slipped a little. Any other press has opened the popup already.
    open()
  }
  return (
    <span ref={anchor} style={{ display: 'contents' }} onClick={click}>
      {children}
    </span>
  )
}

function buttonIn(anchor: HTMLElement | null): HTMLElement | undefined {
  return anchor?.querySelector<HTMLElement>('button') ?? undefined
}

function sourceOf(button: HTMLElement) {
  const { backgroundColor } = getComputedStyle(button)
  const isDrawn = () => button.offsetWidth > 0 && button.offsetHeight > 0
  return {
    anchor: () => (isDrawn() ? restingBounds(button) : undefined),
    sourceColor: backgroundColor === 'rgba(0, 0, 0, 0)' ? undefined : backgroundColor,
    sourceImage: isDrawn() ? pictureOf(button) : undefined,
  }
}
