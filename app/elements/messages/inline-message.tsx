import type { BannerLevel } from '../../../kit/banners/banner-queue.ts'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { AppGlyphs } from '../app-glyphs.ts'
import './inline-message.css'

/** A notice that stays in its place on a page. */
export function InlineMessage({ message, level }: { message: string; level: BannerLevel }) {
  return (
    <div
      className="inline-message"
      data-level={level}
      role={level === 'error' ? 'alert' : 'status'}
    >
      <GlyphIcon glyph={glyphs[level]} />
      <span>{message}</span>
    </div>
  )
}

const glyphs: Record<BannerLevel, Glyph> = {
  info: AppGlyphs.notice,
  success: AppGlyphs.success,
  warning: AppGlyphs.warning,
  error: AppGlyphs.alert,
}
