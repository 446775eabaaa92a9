import type { ComponentProps } from 'react'
import './fade.css'

/**
 * A box whose opacity is its `--fade`, and in which glass still shows its backdrop. Backgrounds and bare text of the
 * boxes around a pane don't fade.
 */
export function LiquidGlassFade({ className = '', ...box }: ComponentProps<'div'>) {
  return <div className={`glass-fade ${className}`} {...box} />
}
