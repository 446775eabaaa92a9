import { useLayoutEffect, useRef } from 'react'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import { useRoute } from './route-context.ts'
import './scrim.css'

/** Darkens what lies below a sheet or a dialog. A tap on it leads back, as the Escape key does. */
export function Scrim() {
  const { route } = useRoute()
  const { close } = useUiLocalizations()
  const scrim = useRef<HTMLButtonElement>(null)
  useLayoutEffect(
    () => followWithStyles(scrim.current!, route.presence, (value) => ({ opacity: `${value}` })),
    [route],
  )
  return (
    <button
      ref={scrim}
      type="button"
      className="scrim"
      tabIndex={-1}
      aria-label={close}
      onClick={({ detail }) => {
        // The second half of a double click belongs to what opened the sheet.
        if (detail < 2) void route.goBack()
      }}
    />
  )
}
