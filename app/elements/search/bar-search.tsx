import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { elasticSurface } from '../../../kit/controls/press/elastic-press.ts'
import { moveFocus } from '../../../kit/focus/focus-moved-by-key.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { GooPane, GooSurface } from '../../../kit/goo/surface.tsx'
import { SearchField } from '../../../kit/input/search-field.tsx'
import { BackLayerScope } from '../../../kit/routes/back-layer-scope.tsx'
import { useIsCompactBar } from '../../../kit/shell/bars/app-bar.tsx'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import { foldBarActions } from '../pages/fold-actions.ts'
import { OverflowButton } from '../pages/overflow-button.tsx'
import { type BarSearchProps, SearchScope } from '../pages/search-scope.ts'
import { SearchMotion } from './motion.ts'
import { paintSearch, returnIn } from './paint.ts'
import { useFindKeys } from './use-find-keys.ts'
import './bar-search.css'

/** An app bar whose search button grows into a text field, and shrinks back when the search ends. */
export function BarSearch({ children, ...search }: BarSearchProps) {
  const texts = useUiLocalizations()
  const isCompact = useIsCompactBar()
  // There is a text already if a resized window has moved the search here from `DockedSearch`.
  const [isOpen, setIsOpen] = useState(search.text !== '')
  const { bar, isShown } = useSearchMotion(isOpen)
  const open = () => setIsOpen(true)
  const close = () => {
    search.onChange('')
    setIsOpen(false)
  }
  useFindKeys(bar, open)
  const button = { glyph: Glyphs.search, tooltip: texts.search, onPressed: open }
  return (
    <div ref={bar} className="searchable-bar" data-compact={isCompact} data-shown={isShown}>
      <SearchScope value={{ button, covers: !isOpen ? 'nothing' : isCompact ? 'all' : 'actions' }}>
        {children}
      </SearchScope>
      {isShown && <Pills {...search} isOpen={isOpen} onClose={close} />}
      {isOpen && <BackLayerScope onExit={close} />}
    </div>
  )
}

/** Animates the search and moves the focus. `isShown` stays true until the closing animation has ended. */
function useSearchMotion(isOpen: boolean) {
  const bar = useRef<HTMLDivElement>(null)
  const [motion] = useState(() => new SearchMotion(isOpen))
  const [isShown, setIsShown] = useState(isOpen)
  if (isOpen && !isShown) setIsShown(true)
  useLayoutEffect(() => {
    const element = bar.current!
    const field = element.querySelector('input')
    const isFocusLost = document.activeElement?.matches('body, .bar-search *')
    if (isOpen) field!.focus({ preventScroll: true })
    else if (field && isFocusLost)
      moveFocus(element.querySelector<HTMLElement>('[data-part=lead] button')!)
    return motion.play(isOpen ? 'opening' : returnIn(element), (frame, isDone) => {
      paintSearch(element, frame)
      if (isDone) setIsShown(isOpen)
    })
  }, [motion, isOpen])
  return { bar, isShown }
}

interface PillsProps extends Omit<BarSearchProps, 'children'> {
  isOpen: boolean
  onClose: () => void
}

/** The search field, with the page's actions before it and, in a compact bar, a cancel button after it. */
function Pills({ text, onChange, actions, selection, isOpen, onClose }: PillsProps) {
  const texts = useUiLocalizations()
  const isCompact = useIsCompactBar()
  const { buttons, menuRows } = foldBarActions({ actions }, selection.length + (isCompact ? 1 : 0))
  const leave = ({ target, currentTarget, relatedTarget }: FocusEvent) => {
    // When the window loses the focus, the field is still the document's active element.
    const hasLeft = document.activeElement !== target && !currentTarget.contains(relatedTarget)
    // Deferred, since during a blur event no element has the focus, as if it were lost.
    if (isOpen && hasLeft && !isCompact && text === '' && target.matches('input'))
      setTimeout(onClose)
  }
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return
    event.preventDefault()
    onClose()
  }
  return (
    <GooSurface
      className="bar-search glass-fade"
      color="var(--level-raised)"
      glass="regular"
      role="search"
      inert={!isOpen}
      onBlur={leave}
      onKeyDown={press}
    >
      {selection.length + actions.length > 0 && (
        <div data-part="side" onMouseDown={keepFocus}>
          {[...selection, ...buttons].map((data, index) => (
            <AppBarActionButton key={index} data={data} />
          ))}
          {menuRows.length > 0 && <OverflowButton rows={menuRows} />}
        </div>
      )}
      <div data-part="field">
        <GooPane ref={elasticSurface} onMouseDown={keepFocus}>
          <SearchField value={text} onChange={onChange} />
          <GlyphIcon glyph={Glyphs.search} />
        </GooPane>
      </div>
      {isCompact && (
        <div data-part="cancel">
          <AppBarActionButton
            data={{ glyph: Glyphs.close, tooltip: texts.cancel, onPressed: onClose }}
          />
        </div>
      )}
    </GooSurface>
  )
}

/** Keeps the focus in the text field when something beside it is pressed. */
function keepFocus(event: MouseEvent): void {
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault()
}
