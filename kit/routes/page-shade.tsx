import { useRef } from 'react'
import { fadingIn, usePresenceStyles } from './use-presence-styles.ts'
import './page-shade.css'

/** Darkens the page below an opening one, on a phone. */
export function PageShade() {
  const shade = useRef<HTMLDivElement>(null)
  usePresenceStyles(shade, fadingIn)
  return <div ref={shade} className="page-shade" />
}
