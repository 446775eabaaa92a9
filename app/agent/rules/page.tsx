/*
 * Shows the rules of the agent programme, with the texts computed from the current overview by
 * `agentRuleSections`. Until there is an overview, a notice takes their place. The header links to
 * the commissions only for an agent with a ledger.
 */
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAgentProvider } from '../agent.ts'
import { AgentCommissionsPage } from '../ledger/pages.tsx'
import { hasLedger } from '../records/overview.ts'
import { AgentCard, AgentWell } from '../views/cards.tsx'
import { OverviewNotice } from '../views/overview-notice.tsx'
import {
  AgentHeaderAction,
  AgentPageBody,
  AgentSupportButton,
  ForEachAccount,
} from '../views/page.tsx'
import { agentRuleSections, type RuleSection } from './sections.ts'
import './page.css'

export function AgentRulesPage() {
  const texts = useAppLocalizations()
  // Selects only the overview from the agent, since nothing else of it is used here.
  const overview = useProvider(platformAgentProvider, (agent) => agent.overview)
  // The key is needed because the element is passed to the scaffold in an array.
  const toCommissions = (
    <AgentHeaderAction
      key="commissions"
      label={texts.agentCommissions}
      page={<AgentCommissionsPage />}
    />
  )
  return (
    <Scaffold
      title={texts.agentRules}
      extraActions={overview && hasLedger(overview) ? [toCommissions] : []}
    >
      <ForEachAccount>
        <AgentPageBody onlyText={overview !== null} footer={<AgentSupportButton primary />}>
          {overview ? (
            <AgentCard spacing={18}>
              {agentRuleSections(texts, overview).map((section) => (
                <Section key={section.title} {...section} />
              ))}
            </AgentCard>
          ) : (
            <OverviewNotice />
          )}
        </AgentPageBody>
      </ForEachAccount>
    </Scaffold>
  )
}

/**
 * Several lines become a numbered list, while a single one is shown as a paragraph, without a
 * number. The index serves as key because the lines are plain texts without state of their own.
 * The example is left out if there is none, as when the rules give no amounts to compute.
 */
function Section({ title, lines, example }: RuleSection) {
  return (
    <section className="agent-rules">
      <h2>{title}</h2>
      {lines.length > 1 ? (
        <ol>
          {lines.map((line, index) => (
            <li key={index}>{line}</li>
          ))}
        </ol>
      ) : (
        <p>{lines}</p>
      )}
      {example && <AgentWell className="caption">{example}</AgentWell>}
    </section>
  )
}
