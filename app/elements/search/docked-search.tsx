/*
 * Renders a search field whose cancel button works only while the search is active. The caller
 * owns the text; the component itself only remembers whether the focus is inside the dock, and
 * either of the two makes the search active. Cancelling therefore has to undo both.
 */
import { type FocusEvent, useRef, useState } from 'react'
import { elasticSurface } from '../../../kit/controls/press/elastic-press.ts'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { GooPane, GooSurface } from '../../../kit/goo/surface.tsx'
import { SearchField } from '../../../kit/input/search-field.tsx'
import { cssEasing } from '../../../kit/motion/css-easing.ts'
import { springCurve } from '../../../kit/motion/curve.ts'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { ChromeScope } from '../../../kit/shell/chrome-scope.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import type { SearchProps } from '../pages/search-scope.ts'
import { searchSpring } from './move.ts'
import { useFindKeys } from './use-find-keys.ts'
import './docked-search.css'

/** A search field at the bottom of a page, with a cancel button while it is in use. */
export function DockedSearch({ text, onChange }: SearchProps) {
  const texts = useUiLocalizations()
  const { panel } = useRoute()
  const dock = useRef<HTMLDivElement>(null)
  const [hasFocus, setHasFocus] = useState(false)
  // A text keeps the search active after the focus has left, so that it can still be cancelled.
  const isActive = hasFocus || text !== ''
  useFindKeys(dock)
  const cancel = () => {
    onChange('')
    // Clearing the text isn't enough: while the focus is in the dock, `hasFocus` keeps the search
    // active. Moving it to the panel triggers `onBlur` below.
    panel.current?.focus({ preventScroll: true })
  }
  // React's focus events bubble, so these handlers hear the field and the button alike. When the
  // focus moves between the two, `relatedTarget` is inside the dock and `hasFocus` stays true;
  // when it goes nowhere, `contains(null)` gives false.
  return (
    <div
      ref={dock}
      className="docked-search"
      role="search"
      data-active={isActive}
      style={style}
      onFocus={() => setHasFocus(true)}
      onBlur={({ currentTarget, relatedTarget }: FocusEvent) =>
        setHasFocus(currentTarget.contains(relatedTarget))
      }
    >
      <ChromeScope>
        <GooSurface color="var(--level)" glass="pill" floating>
          <GooPane ref={elasticSurface}>
            <SearchField value={text} onChange={onChange} />
          </GooPane>
          {/* Keeps the field's focus. Browsers that don't focus a pressed button would hide it before its click. */}
          <div className="cancel" inert={!isActive} onMouseDown={(event) => event.preventDefault()}>
            <TonalButtonTheme size="docked">
              <AppBarActionButton
                data={{ glyph: Glyphs.close, tooltip: texts.cancel, onPressed: cancel }}
              />
            </TonalButtonTheme>
          </div>
        </GooSurface>
      </ChromeScope>
    </div>
  )
}

/**
 * Depends on no props, so it is computed once, when the module loads, and handed to the stylesheet
 * as a custom property.
 */
const style = { '--search-curve': cssEasing(springCurve(searchSpring, 0.45)) }
