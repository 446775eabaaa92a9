/*
 * Renders a list row that pushes a page when it is tapped. A locked row still opens the same page;
 * the lock only replaces the chevron and adds a tooltip with the same text as the mark's label.
 */
import type { ReactNode } from 'react'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { ListRow } from '../../../kit/lists/list-row.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { LockMark } from './lock-mark.tsx'

interface OpenRowProps {
  glyph: Glyph
  title: string
  /** Whether the plan doesn't include it. The page tells what can be done. */
  isLocked?: boolean
  /**
   * Handed to `navigator.push` without being called here, so rendering the row doesn't build the
   * page.
   */
  page: () => ReactNode
}

/** A row that leads to a page. */
export function OpenRow({ glyph, title, isLocked = false, page }: OpenRowProps) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  return (
    <Tooltip message={isLocked ? texts.advancedSettingsLocked : undefined}>
      <ListRow
        leading={<GlyphIcon glyph={glyph} />}
        title={title}
        trailing={isLocked ? <LockMark /> : <GlyphIcon glyph={Glyphs.chevron} size={20} />}
        onTap={() => void navigator.push(page)}
      />
    </Tooltip>
  )
}
