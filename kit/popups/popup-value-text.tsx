/*
 * Keeps the former text in state beside the new one until the new one's animation ends, which
 * leaves just the new text.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import './popup-value-text.css'

/** The current choice of a menu, on its button. The former one blurs away while the width changes to that of the new. */
export function PopupValueText({ text }: { text: string }) {
  const [shown, setShown] = useState<{ text: string; former?: string }>({ text })
  // State set while rendering makes React render again before it commits, so no frame shows the
  // outdated text.
  if (shown.text !== text) {
    setShown({ text, former: prefersReducedMotion() ? undefined : shown.text })
  }
  const { former } = shown
  const box = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => (shown.former === undefined ? undefined : glide(box.current!)), [shown])
  return (
    <span ref={box} className="popup-value-text" data-changing={former !== undefined}>
      {former !== undefined && (
        <span key={former} className="former" aria-hidden="true">
          {former}
        </span>
      )}
      <span key={text} className="value" onAnimationEnd={() => setShown({ text })}>
        {text}
      </span>
    </span>
  )
}

/**
 * Needs both texts in the DOM to measure them: a former width of 40 px and a new one of 64 px make
 * the box glide from 40 to 64.
 */
function glide(box: HTMLElement): () => void {
  const from = box.querySelector<HTMLElement>('.former')!.offsetWidth
  const animation = box.animate(
    { width: [`${from}px`, `${box.offsetWidth}px`] },
    { duration: 300, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' },
  )
  return () => animation.cancel()
}
