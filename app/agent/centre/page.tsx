/*
 * Frames the agent centre and decides between loading, a notice and the real content. It reads the
 * overview and error from `platformAgentProvider`, asks that provider for a refresh on opening,
 * and passes a present overview to `AgentStageView`.
 */
import { useEffect } from 'react'
import { NullStatusSwitcher } from '../../../kit/status/null-status-switcher.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAgentProvider } from '../agent.ts'
import { AgentCommissionsPage } from '../ledger/pages.tsx'
import { hasLedger } from '../records/overview.ts'
import { AgentRulesPage } from '../rules/page.tsx'
import { OverviewNotice } from '../views/overview-notice.tsx'
import { AgentHeaderAction, AgentPageBody, ForEachAccount } from '../views/page.tsx'
import { AgentStageView } from './stage-view.tsx'

/** The main page of the agent programme, for applicants and agents. */
export function PlatformAgentCenterPage() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // An overview is shown even if an error stands beside it. Without one, an error ends the loading
  // state and brings up the notice.
  const { overview, error } = useProvider(platformAgentProvider)
  // Runs after mounting, and again only if `notifier` changes. `void` makes the effect return
  // undefined; React would otherwise take the returned value for a cleanup function.
  useEffect(() => void notifier(platformAgentProvider).refresh(), [notifier])
  // Falls back to the rules while there is no overview, but the header then gets an empty list, so
  // this fallback isn't visible until the data is there.
  const action =
    overview && hasLedger(overview)
      ? { label: texts.agentCommissions, page: <AgentCommissionsPage /> }
      : { label: texts.agentRules, page: <AgentRulesPage /> }
  return (
    <Scaffold
      title={texts.agentCenter}
      extraActions={overview ? [<AgentHeaderAction key="page" {...action} />] : []}
    >
      <ForEachAccount>
        <NullStatusSwitcher holdArrival isLoading={!overview && error === null} isEmpty={false}>
          {overview ? (
            <AgentStageView overview={overview} />
          ) : (
            <AgentPageBody>
              <OverviewNotice />
            </AgentPageBody>
          )}
        </NullStatusSwitcher>
      </ForEachAccount>
    </Scaffold>
  )
}
