import type { ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { AlertActions } from '../../../kit/dialogs/alert-actions.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/app-bar.tsx'
import type { IconButtonData } from '../../../kit/shell/icon-button-data.ts'
import { LumiraScaffold } from '../../../kit/shell/scaffold.tsx'
import { useUiLocalizations } from '../../../kit/shell/ui-localizations.ts'
import { BarActions, type PageActions } from './bar-actions.tsx'
import { LeadingButton, type WaysOut } from './leading-button.tsx'
import { usePagePlace } from './page-place.ts'
import './scaffold.css'

export interface ScaffoldProps extends PageActions, WaysOut {
  title?: string
  /** Stands in place of the title. */
  titleView?: ReactNode
  isLoading?: boolean
  children: ReactNode
}

/** The frame of every page, wherever it is shown. A page says what can be done there, and this decides where it goes. */
export function Scaffold(props: ScaffoldProps) {
  const { title, titleView, isLoading, confirmation, children } = props
  const place = usePagePlace()
  const hasFootActions = place.isInFormSheet && !!confirmation
  return (
    <LumiraScaffold
      isLoading={isLoading}
      bar={
        <TonalButtonTheme size="bar">
          <AppBar
            title={titleView ?? title}
            titleStyle={place.isInCompactSheet || place.isPushedOnPhone ? 'headline' : 'pageTitle'}
            leading={!hasFootActions && <LeadingButton {...props} />}
            actions={
              <BarActions {...props} confirmation={hasFootActions ? undefined : confirmation} />
            }
          />
        </TonalButtonTheme>
      }
      footActions={hasFootActions && <FootActions confirmation={confirmation} />}
    >
      {children}
    </LumiraScaffold>
  )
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
          // Not `disabled`: it keeps the focus while it is at work.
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
