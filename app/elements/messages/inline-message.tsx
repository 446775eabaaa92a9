import type { BannerLevel } from '../../../kit/banners/banner-queue.ts'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../app-glyphs.ts'
import { reveal } from '../reveal.ts'
import '../../../kit/banners/level-colors.css'
import './inline-message.css'

interface InlineMessageProps {
  message: string
  level: BannerLevel
  /** Whether the message is the result of the person's action. If so, the page scrolls to it. */
  answers?: boolean
}

/** A message within a page. */
export function InlineMessage({ message, level, answers = false }: InlineMessageProps) {
  return (
    <div
      key={answers ? message : undefined}
      ref={answers ? reveal : undefined}
      className="level-colors inline-message"
      data-level={level}
    >
      <GlyphIcon glyph={glyphs[level]} />
      <span ref={announced}>{message}</span>
    </div>
  )
}

const glyphs: Record<BannerLevel, Glyph> = {
  info: AppGlyphs.notice,
  success: AppGlyphs.success,
  warning: AppGlyphs.warning,
  error: AppGlyphs.alert,
}
