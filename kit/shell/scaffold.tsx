import type { ReactNode } from 'react'
import { LoadingBar } from '../indicators/loading-bar.tsx'
import { FloatingHeader } from '../sheets/floating-header.tsx'
import { SheetToolBar } from '../sheets/sheet-tool-bar.tsx'
import { BarItemPresence } from './bars/bar-item-presence.tsx'
import { useIsInCompactSheet, useSheetType } from './sheet-provider.tsx'
import './insets.css'
import './page-area.css'
import './scaffold.css'

interface ScaffoldProps {
  /** An `AppBar`. */
  bar?: ReactNode
  isLoading?: boolean
  /** Lies over the end of the content. */
  footer?: ReactNode
  /** Buttons below the content of a compact sheet. Pages don't show them. */
  footActions?: ReactNode
  /** Fills the page, or is as high as it needs in a sheet, and scrolls below the bar by itself. */
  children: ReactNode
}

/** The frame of a page, and of whatever else is shown like one: the same page becomes a sheet within a sheet. */
export function LumiraScaffold(props: ScaffoldProps) {
  const { bar, isLoading = false, footer, footActions, children } = props
  const type = useSheetType()
  const isCompact = useIsInCompactSheet()
  const content = (
    <>
      {bar}
      <LoadingBar active={isLoading} />
    </>
  )
  return (
    <div className="surface scaffold" data-compact={isCompact}>
      {bar && (
        <div className="scaffold-bar">
          {isCompact ? (
            <FloatingHeader overhang={0}>
              <SheetToolBar showHandle={type === 'bottomSheet'}>{content}</SheetToolBar>
            </FloatingHeader>
          ) : (
            <FloatingHeader overhang={16}>{content}</FloatingHeader>
          )}
        </div>
      )}
      <div className="scaffold-body page-area insets" data-last={!footer && !footActions}>
        {children}
      </div>
      {footer && (
        <div className="scaffold-footer">
          <BarItemPresence kind="foot">{footer}</BarItemPresence>
        </div>
      )}
      {isCompact && footActions}
    </div>
  )
}
