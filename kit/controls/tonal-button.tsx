import type { CSSProperties, ReactNode } from 'react'
import { IconFill } from '../glyphs/glyph-icon.tsx'
import { type ButtonProps, LabelButton } from './button.tsx'
import { GlassButtons } from './button-glass.tsx'
import { ButtonRef, elasticPress } from './press/elastic-press.ts'
import './tonal-button.css'

/** In pixels. */
export const tonalButtonSizes = {
  bar: { height: 44, iconSize: 24 },
  docked: { height: 48, iconSize: 24 },
  section: { height: 36, iconSize: 20 },
  compact: { height: 32, iconSize: 20 },
}

export type TonalButtonSize = keyof typeof tonalButtonSizes

interface TonalButtonThemeProps {
  size: TonalButtonSize
  /** Whether the buttons get glass panes while glass is on. By default, those of a bar do. */
  glass?: boolean
  children: ReactNode
}

/** Gives the buttons inside the size and the quiet colour of a bar's or a section's. */
export function TonalButtonTheme({
  size,
  glass = size === 'bar',
  children,
}: TonalButtonThemeProps) {
  return (
    <IconFill value={1}>
      <ButtonRef value={elasticPress}>
        <div className="tonal-button-theme" style={sizeProperties(size)}>
          <GlassButtons value={glass}>{children}</GlassButtons>
        </div>
      </ButtonRef>
    </IconFill>
  )
}

function sizeProperties(size: TonalButtonSize): CSSProperties {
  const { height, iconSize } = tonalButtonSizes[size]
  return { '--tonal-height': `${height}px`, '--tonal-icon-size': `${iconSize}px` }
}

interface TonalButtonProps extends ButtonProps {
  size: TonalButtonSize
}

/** A labelled button in the colour of a surface. */
export function TonalButton({ size, style, ...props }: TonalButtonProps) {
  return (
    <IconFill value={1}>
      <LabelButton
        look="tonal-button"
        ref={elasticPress}
        style={{ ...sizeProperties(size), ...style }}
        {...props}
      />
    </IconFill>
  )
}
