/*
 * Draws the overlay from sizes it measures itself. After mounting, a layout effect reads the size
 * of the frame and the height of the hint into `room`, `scanLayout` turns that into boxes, and the
 * boxes become inline styles of the window, the hint and the flashlight button. The hint's height
 * is both measured and used for the layout, so a text that wraps differently moves the other
 * parts. The camera's state comes in through the props.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { followSizes } from '../../../kit/common/follow-sizes.ts'
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AccountGlyphs } from '../glyphs.ts'
import type { CameraState } from './camera.ts'
import { cornerRadius, type ScanRoom, scanLayout } from './layout.ts'
import '../../elements/text.css'
import './frame.css'

interface ScanFrameProps {
  isRunning: boolean
  /** Whether the last scanned QR code wasn't one for signing in. */
  sawInvalid: boolean
  torch: CameraState['torch']
  onTorch: () => void
}

/** The overlay of the camera's video: the frame for the QR code, the hint and the flashlight button. */
export function ScanFrame({ isRunning, sawInvalid, torch, onTorch }: ScanFrameProps) {
  const texts = useAppLocalizations()
  const frame = useRef<HTMLDivElement>(null)
  const hint = useRef<HTMLParagraphElement>(null)
  // Zero sizes give a window of side 0, so the first render is valid before anything has been
  // measured.
  const [room, setRoom] = useState<ScanRoom>({ width: 0, height: 0, hintHeight: 0 })
  useLayoutEffect(() => {
    const [area, text] = [frame.current!, hint.current!]
    const measure = () =>
      setRoom({ width: area.offsetWidth, height: area.offsetHeight, hintHeight: text.offsetHeight })
    // Measuring inside the layout effect renders again before the browser paints, so the
    // zero-sized window isn't seen.
    measure()
    return followSizes([area, text], measure)
  }, [])
  const layout = scanLayout(room)
  // The height is left out because it is the measured one handed back. As a style it would pin the
  // paragraph to the first value, 0, and later measurements would read that instead of the text's
  // own height.
  const { height: _, ...hintPlace } = layout.hint
  // Passes the numbers on to the stylesheet: a window 268 wide gives `--side` 268px and `--radius`
  // 28px.
  const shape = {
    '--side': `${layout.window.width}px`,
    '--radius': `${cornerRadius(layout.window)}px`,
  }
  return (
    <div ref={frame} className="scan-frame" data-running={isRunning}>
      <div className="window" style={{ ...layout.window, ...shape }}>
        <div className="glow">
          <div className="ring" />
        </div>
        <div className="ring" />
        <div className="sweep">
          <div className="trail" />
          <div className="light" />
        </div>
      </div>
      <p ref={hint} className="two-lines" data-invalid={sawInvalid} style={hintPlace}>
        <span ref={announced}>
          {sawInvalid ? texts.platformScanInvalid : texts.platformScanHint}
        </span>
      </p>
      <div
        className="torch"
        data-torch={torch}
        inert={torch === 'unavailable'}
        style={layout.torch}
      >
        <TonalButtonTheme size="bar">
          <IconButton tooltip={texts.torch} isSelected={torch === 'on'} onClick={onTorch}>
            <GlyphIcon
              glyph={torch === 'on' ? AccountGlyphs.flashlightOn : AccountGlyphs.flashlight}
              size={32}
            />
          </IconButton>
        </TonalButtonTheme>
      </div>
    </div>
  )
}
