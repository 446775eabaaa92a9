import type { ReactNode } from 'react'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/app-bar.tsx'
import { AppBarActionButton } from '../../../kit/shell/app-bar-action-button.tsx'
import { LumiraScaffold } from '../../../kit/shell/scaffold.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'

export interface SimpleScaffoldProps {
  title: string
  actions?: ReactNode
  isLoading?: boolean
  children: ReactNode
}

/** The frame of a page: its title, and the way back where it was opened from another. */
export function SimpleScaffold({ title, actions, isLoading, children }: SimpleScaffoldProps) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  const isFirst = route.navigator.routes[0] === route
  const back = {
    glyph: Glyphs.backArrow,
    tooltip: texts.back,
    onPressed: () => void route.goBack(),
  }
  return (
    <LumiraScaffold
      isLoading={isLoading}
      bar={
        <TonalButtonTheme size="bar">
          <AppBar
            title={title}
            titleStyle={isFirst ? 'pageTitle' : 'title3'}
            leading={!isFirst && <AppBarActionButton data={back} />}
            actions={actions}
          />
        </TonalButtonTheme>
      }
    >
      {children}
    </LumiraScaffold>
  )
}
