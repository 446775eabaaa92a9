import { useRef } from 'react'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import { useRoute } from './route-context.ts'
import { fadingIn, usePresenceStyles } from './use-presence-styles.ts'
import './scrim.css'

interface ScrimProps {
  /** Whether a tap on the scrim is a step back, like the Escape key. */
  dismissible?: boolean
}

/** Darkens what lies below a sheet or a dialog. */
export function Scrim({ dismissible = true }: ScrimProps) {
  const { route } = useRoute()
  const { close } = useUiLocalizations()
  const scrim = useRef<HTMLButtonElement>(null)
  usePresenceStyles(scrim, fadingIn)
  return (
    <button
      ref={scrim}
      type="button"
      className="scrim"
      tabIndex={-1}
      aria-label={close}
      aria-hidden={!dismissible}
      // Keeps the focus in the sheet or dialog.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => void route.goBack()}
    />
  )
}
