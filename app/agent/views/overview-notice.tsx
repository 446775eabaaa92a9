/*
 * Stands in for the overview, or accompanies an outdated one, and lets the person load it again.
 * The message and the button follow the state of the agent's notifier, whose refresh the button
 * calls.
 */
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAgentProvider } from '../agent.ts'

/** Explains why the overview is missing or outdated, with a Retry button. */
export function OverviewNotice() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { error, loading } = useProvider(platformAgentProvider)
  // Before any error is known, the loading text fills the message. During a load the button is
  // busy and has no handler, so pressing it can't start a second refresh.
  return (
    <>
      <InlineMessage level="error" message={error ?? texts.loading} />
      <div>
        <SimpleActionButton
          label={texts.retry}
          busy={loading}
          onPressed={loading ? undefined : () => void notifier(platformAgentProvider).refresh()}
        />
      </div>
    </>
  )
}
