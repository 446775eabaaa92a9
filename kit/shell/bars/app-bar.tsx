import { type ReactNode, use } from 'react'
import { LiquidGlassFade } from '../../glass/fade.tsx'
import { RouteContext } from '../../routes/route-context.ts'
import { useCoverFade } from '../../routes/sheet-cover.ts'
import { type AppTextStyle, fontOf } from '../../theme/text-styles.ts'
import { useIsInCompactSheet, useSheetType } from '../sheet-provider.tsx'
import { useIsMobileView } from '../view-scope.ts'
import { BarItemPresence } from './bar-item-presence.tsx'
import './app-bar.css'

interface AppBarProps {
  /** The Back button. */
  leading?: ReactNode
  title?: ReactNode
  titleStyle?: AppTextStyle
  actions?: ReactNode
}

/** The app bar of a page or a sheet. In a sheet it is lower, with the title in the middle. */
export function AppBar({ leading, title, titleStyle = 'title3', actions }: AppBarProps) {
  // The title is also the accessible name of a sheet.
  const titleId = use(RouteContext)?.route.titleId
  return (
    <header className="app-bar" data-compact={useIsCompactBar()} data-flat={useIsInCompactSheet()}>
      <div className="leading">{leading}</div>
      {title && (
        <h1 id={titleId} style={{ font: fontOf(titleStyle) }}>
          <BarItemPresence kind="title">
            <span className="title" dir="auto">
              {title}
            </span>
          </BarItemPresence>
        </h1>
      )}
      <LiquidGlassFade ref={useCoverFade()} className="actions">
        {actions}
      </LiquidGlassFade>
    </header>
  )
}

/** Whether the app bar is compact: on a phone, and in every kind of sheet. */
export function useIsCompactBar(): boolean {
  const isMobile = useIsMobileView()
  const type = useSheetType()
  return isMobile || (type !== undefined && type !== 'page')
}
