/*
 * Lists the account's domain routes for editing, or shows a locked notice when the plan does not
 * include them. The loaded routes go down to the list, which opens the form in a sheet for a
 * tapped row or a new domain. The form answers with a complete map, and that goes to the setting's
 * `save`. The list draws the routes it is given and keeps no copy, so a failed save leaves nothing
 * to undo here.
 */
import { useState } from 'react'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { accountEmailProvider } from '../../account/session/signed-in.ts'
import { logFailure } from '../../common/log/log.ts'
import type { DomainRoutes } from '../../core/rules/domain-route.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { NullStatusIllustration } from '../../elements/icons/illustrations.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { SimplePageBody } from '../../elements/pages/page.tsx'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { domainRouteLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { KeptSetting } from '../kept-setting.tsx'
import { DomainRouteForm } from './form.tsx'
import { domainRoutingAllowedProvider, domainRoutingProvider, maxRoutes } from './routes.ts'

/** The page for routing single domains directly or through the line. */
export function SimpleDomainRoutingPage() {
  const texts = useAppLocalizations()
  const isAllowed = useProvider(domainRoutingAllowedProvider)
  return (
    <Scaffold title={texts.domainRouting}>
      {isAllowed ? (
        <SimplePageBody>
          <KeptSetting provider={domainRoutingProvider} failure={texts.domainRoutingLoadFailed}>
            {(routes) => <Routes routes={routes} />}
          </KeptSetting>
        </SimplePageBody>
      ) : (
        <main className="page-area">
          <NullStatus
            illustration={NullStatusIllustration.permission}
            title={texts.domainRoutingLocked}
          />
        </main>
      )}
    </Scaffold>
  )
}

/**
 * At `maxRoutes` entries the row for adding stays visible but loses its tap handler: with 99
 * routes one more can be added, with 100 none.
 */
function Routes({ routes }: { routes: DomainRoutes }) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const [isSaving, setIsSaving] = useState(false)

  const edit = async (domain?: string) => {
    // Read before the sheet opens, so that the save names the account whose routes were edited,
    // even if the sign-in changes meanwhile.
    const email = read(accountEmailProvider)
    if (email === null || isSaving) return
    const changed = await showFormSheet<DomainRoutes>(read(rootNavigatorProvider), (close) => (
      <DomainRouteForm routes={routes} domain={domain} onDone={close} />
    ))
    // A sheet closed without a result saves nothing. An empty map is still truthy, so deleting the
    // last domain is saved.
    if (!changed) return
    // From here until the save has ended, `edit` returns early, so a second change can't start
    // from routes that are about to be replaced.
    setIsSaving(true)
    try {
      await notifier(domainRoutingProvider).save(email, changed)
    } catch (error) {
      logFailure('Saving the domain routes failed', error)
      read(dialogsProvider).showBanner(texts.domainRoutingSaveFailed, { level: 'error' })
    } finally {
      // Needed after a failure too, or one failed save would block further editing on this page.
      setIsSaving(false)
    }
  }
  return (
    <>
      <p className="muted">{texts.domainRoutingHint}</p>
      <SimpleSection>
        {Array.from(routes, ([domain, route]) => (
          <ListItem.next
            key={domain}
            title={domain}
            subtitle={domainRouteLabel(route, texts)}
            onTap={() => void edit(domain)}
          />
        ))}
        <ListItem
          leading={AppGlyphs.add}
          title={texts.domainRoutingAdd}
          onTap={routes.size < maxRoutes ? () => void edit() : undefined}
        />
      </SimpleSection>
    </>
  )
}
