import {
  type ComponentProps,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { followPress } from '../../gestures/follow-press.ts'
import { isCovered } from '../../gestures/on-drag.ts'
import { afterEachFrame } from '../../motion/frame-loop.ts'
import { TextSelectionMenu } from '../text-menu/selection-menu.tsx'
import { moveEnd, type SelectionEnd, selectionEnds } from './ends.ts'
import { TextLoupe } from './loupe.tsx'
import './touch-selection.css'

/** The menu and the selection handles after a long press on a text. A loupe lies over a handle that is held. */
export function TouchSelection({
  text,
  banners,
  onGone,
}: ComponentProps<typeof TextSelectionMenu>) {
  const ends = useSelectionEnds(text)
  /** The time at which the menu was opened, as its key; null while it is hidden. */
  const [menu, setMenu] = useState<number | null>(0)
  const [loupe, setLoupe] = useState<{ end: SelectionEnd; x: number; isHeld: boolean }>()
  const leave = useEffectEvent(onGone)
  useEffect(() => {
    if (!ends && menu === null) leave()
  }, [ends, menu])

  const hold = (end: SelectionEnd, line: DOMRect, { nativeEvent: press }: PointerEvent) => {
    // Keeps the focus in the field.
    press.preventDefault()
    let hasMoved = false
    followPress(press, {
      onMove({ clientX, clientY }) {
        hasMoved = true
        // Rendered before `moveEnd`, which would find the handle in place of the character below it.
        flushSync(() => setLoupe({ end, x: clientX, isHeld: true }))
        moveEnd(text, end, {
          x: line.x + clientX - press.clientX,
          y: line.y + line.height / 2 + clientY - press.clientY,
        })
      },
      onEnd() {
        setLoupe((shown) => shown && { ...shown, isHeld: false })
        // A tap on the caret shows the menu or hides it.
        if (hasMoved || end !== 'caret' || menu === null) setMenu(press.timeStamp)
      },
    })
  }

  const box = text.getBoundingClientRect()
  const caret = loupe && ends?.get(loupe.end)
  return (
    <>
      {Array.from(ends ?? [], ([end, line]) => (
        <div
          key={end}
          className="selection-handle"
          data-end={end}
          data-held={loupe?.isHeld}
          data-in-sight={isWithin(line, box)}
          style={{ left: line.x, top: line.y, height: line.height }}
          onPointerDown={(press) => hold(end, line, press)}
        />
      ))}
      {caret && !text.matches(':placeholder-shown') && (
        <TextLoupe text={text} caret={caret} {...loupe} onGone={() => setLoupe(undefined)} />
      )}
      {menu !== null && (
        <TextSelectionMenu key={menu} text={text} banners={banners} onGone={() => setMenu(null)} />
      )}
    </>
  )
}

/** Whether a selection's end is in view: its field may have scrolled it away. */
function isWithin({ x, y, height }: DOMRect, { left, top, right, bottom }: DOMRect): boolean {
  return x > left - 1 && x < right + 1 && y + height / 2 > top && y + height / 2 < bottom
}

/** Follows the ends of a text's selection. Undefined once the person does something else. */
function useSelectionEnds(text: HTMLElement) {
  const [ends, setEnds] = useState<ReturnType<typeof selectionEnds> | undefined>(new Map())
  useLayoutEffect(() => {
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true, passive: true }
    const stop = () => {
      listening.abort()
      stopWatching()
    }
    const end = () => {
      stop()
      setEnds(undefined)
    }
    const update = () =>
      text.isConnected && !isCovered(text) ? setEnds(selectionEnds(text)) : end()
    const turnAway = ({ target }: Event) =>
      (target as Element).closest('.selection-handle, .edit-menu') ?? end()
    // The text's page or sheet may move.
    const stopWatching = afterEachFrame(update)
    for (const type of ['selectionchange', 'scroll', 'resize'])
      addEventListener(type, update, options)
    for (const type of ['click', 'keydown', 'input', 'focusout'])
      addEventListener(type, turnAway, options)
    update()
    return stop
  }, [text])
  return ends
}
