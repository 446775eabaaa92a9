/*
 * Renders a slot that stays in the bar's layout and a body inside it, and hands both to a BarItem
 * as long as there is a route and the page is active. Without one, the children are just shown in
 * place.
 */
import { type ReactNode, use, useLayoutEffect, useRef } from 'react'
import { RouteContext } from '../../routes/route-context.ts'
import { useIsPageActive } from '../page-activity.ts'
import { BarItem, type PresenceKind } from './bar-item.ts'
import '../../glass/fade.css'
import './bar-item-presence.css'

interface BarItemPresenceProps {
  kind: PresenceKind
  className?: string
  children: ReactNode
}

/** Keeps an item of a bar in its place while the page moves, and fades it in or out there. */
export function BarItemPresence({ kind, className = '', children }: BarItemPresenceProps) {
  const route = use(RouteContext)?.route
  const isActive = useIsPageActive()
  const slot = useRef<HTMLSpanElement>(null)
  const item = useRef<BarItem>(undefined)
  useLayoutEffect(() => {
    const made = route && isActive ? new BarItem(slot.current!, kind, route) : undefined
    item.current = made
    return () => made?.dispose()
  }, [route, isActive, kind])
  // Without dependencies this runs after every render, as new children may change the size. It
  // must follow the effect above, which sets the item.
  useLayoutEffect(() => item.current?.remeasure())
  return (
    <span ref={slot} className={`bar-item ${className}`}>
      <span className="glass-fade bar-item-body">{children}</span>
    </span>
  )
}
