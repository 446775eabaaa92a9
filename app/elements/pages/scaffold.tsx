import { type ReactNode, useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { AlertActions } from '../../../kit/dialogs/alert-actions.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/bars/app-bar.tsx'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'
import { LumiraScaffold } from '../../../kit/shell/scaffold.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import { BarActions, type BarActionsProps } from './bar-actions.tsx'
import { selectionButtons } from './fold-actions.ts'
import { LeadingButton, type WaysOut } from './leading-button.tsx'
import { usePagePlace } from './page-place.ts'
import type { AppBarSearch } from './search-scope.ts'
import './scaffold.css'

export interface ScaffoldProps extends BarActionsProps, WaysOut {
  title?: string
  /** Replaces the title in the app bar. */
  titleView?: ReactNode
  isLoading?: boolean
  /** Adds a search to the page. Create it with `AppBarSearchState`. */
  searchState?: AppBarSearch
  /** Buttons beside the search field in the app bar. */
  searchActions?: readonly IconButtonData[]
  /** Keeps the search in the app bar on a phone, where pushed pages have it at the bottom by default. */
  searchInBar?: boolean
  children: ReactNode
}

/** The frame of every page. It places the page's actions, depending on where the page is shown. */
export function Scaffold(props: ScaffoldProps) {
  const { title, titleView, isLoading, confirmation, children } = props
  const { searchState, searchActions = [], searchInBar = false } = props
  const place = usePagePlace()
  const search = useSearchText(searchState)
  const isSearchDocked = place.isInCompactSheet || (place.isPushedOnPhone && !searchInBar)
  const hasFootActions = place.isInFormSheet && !!confirmation && !searchState
  const bar = (
    <AppBar
      title={titleView ?? title}
      titleStyle={place.isInCompactSheet || place.isPushedOnPhone ? 'headline' : 'pageTitle'}
      leading={!hasFootActions && <LeadingButton {...props} />}
      actions={<BarActions {...props} confirmation={hasFootActions ? undefined : confirmation} />}
    />
  )
  return (
    <LumiraScaffold
      isLoading={isLoading}
      bar={
        <TonalButtonTheme size="bar">
          {searchState && !isSearchDocked ? (
            <searchState.InBar
              {...search}
              actions={searchActions}
              selection={selectionButtons(props)}
            >
              {bar}
            </searchState.InBar>
          ) : (
            bar
          )}
        </TonalButtonTheme>
      }
      footer={searchState && isSearchDocked && <searchState.Docked {...search} />}
      footActions={hasFootActions && <FootActions confirmation={confirmation} />}
    >
      {children}
    </LumiraScaffold>
  )
}

/** Keeps the search text when a resized window moves the search between the app bar and the bottom. */
function useSearchText(searchState: AppBarSearch | undefined) {
  const [text, setText] = useState('')
  if (!searchState && text !== '') setText('')
  const onChange = (text: string) => {
    setText(text)
    searchState?.onSearch(text)
  }
  return { text, onChange }
}

function FootActions({ confirmation }: { confirmation: IconButtonData }) {
  const texts = useUiLocalizations()
  const { route } = useRoute()
  const { tooltip, onPressed, isLoading } = confirmation
  return (
    <div className="foot-actions">
      <AlertActions>
        <TextButton onClick={() => void route.goBack()}>{texts.cancel}</TextButton>
        <TextButton
          aria-label={tooltip}
          aria-busy={isLoading}
          // Not `disabled`, so that the button keeps the focus while it is loading.
          aria-disabled={isLoading}
          disabled={!onPressed && !isLoading}
          onClick={isLoading ? undefined : onPressed}
        >
          {isLoading ? <ActivityIndicator size={24} /> : tooltip}
        </TextButton>
      </AlertActions>
    </div>
  )
}
