import type { ReactNode } from 'react'
import type { Glyph } from '../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { ListRow } from '../../kit/lists/list-row.tsx'
import { useNavigator } from '../../kit/routes/route-context.ts'

interface OpenRowProps {
  glyph: Glyph
  title: string
  subtitle?: string
  /** In place of the sign that there is more behind the row. */
  trailing?: ReactNode
  page: () => ReactNode
}

/** A row that leads to a page. */
export function OpenRow({ glyph, title, subtitle, trailing, page }: OpenRowProps) {
  const navigator = useNavigator()
  return (
    <ListRow
      leading={<GlyphIcon glyph={glyph} />}
      title={title}
      subtitle={subtitle}
      trailing={trailing ?? <GlyphIcon glyph={Glyphs.chevron} size={20} />}
      onTap={() => void navigator.push(page)}
    />
  )
}
