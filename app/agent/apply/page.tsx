/*
 * Shows the form for choosing a subdomain in one of two modes. With `isChange` it asks for the
 * subdomain alone; otherwise it also asks for a contact and a channel note. The outer component
 * supplies the scaffold and account wrapper, while the inner one reads the form's state from a
 * provider and passes each edit and the submission to that provider's notifier. `SlugHint` gets
 * the same state object, so the field, its hint and the messages below describe the same moment.
 */
import { useId } from 'react'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAgentProvider } from '../agent.ts'
import { agentHostOf } from '../records/slug.ts'
import { AgentCard, EligibleCard } from '../views/cards.tsx'
import { AgentField, useCloseWhen } from '../views/form.tsx'
import { AgentPageBody, ForThisAccount } from '../views/page.tsx'
import { type ApplyPurpose, applyFormProvider, filterSlug, isSlugAvailable } from './form.ts'
import { SlugHint } from './slug-hint.tsx'

/** The page to apply as an agent or, for agents, to request another subdomain. */
export function AgentApplyPage(purpose: ApplyPurpose) {
  const texts = useAppLocalizations()
  return (
    <Scaffold title={purpose.isChange ? texts.agentDomainChange : texts.agentApplyTitle}>
      <ForThisAccount>
        <Form {...purpose} />
      </ForThisAccount>
    </Scaffold>
  )
}

/**
 * Keeps no state of its own: typed text goes to the notifier and comes back through `form`. Both
 * modes share the slug field, but only a change submits from its `onDone`, because an application
 * has further fields after it.
 */
function Form(purpose: ApplyPurpose) {
  const { isChange } = purpose
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // `useId` gives the same id on each render of this form and a different one to another mounted
  // form, so the id tells their providers apart.
  const provider = applyFormProvider(useId(), purpose)
  // `attempted` holds back complaints about untouched fields. An empty contact, or one of spaces
  // only, turns into an error only after it is set, and so does the message about a subdomain that
  // isn't ready.
  const form = useProvider(provider)
  // Selects just the eligibility. It is undefined while no overview is there, and then the form
  // appears without the card above it.
  const eligibility = useProvider(platformAgentProvider, ({ overview }) => overview?.eligibility)
  const submit = () => void notifier(provider).submit()
  // A failed or running check doesn't mean that the subdomain is invalid.
  const lacksSlug =
    form.attempted && !isSlugAvailable(form) && form.checkError === null && !form.submitting
  // Gets the done flag on each render, with the text that fits the mode. Being a hook, it has to
  // stay above the return and outside conditions.
  useCloseWhen(form.isDone, isChange ? texts.agentDomainChangeSubmitted : texts.agentApplied)
  return (
    <AgentPageBody
      footer={
        <SimpleActionButton
          primary
          label={isChange ? texts.agentDomainChangeSubmit : texts.agentApplySubmit}
          busy={form.submitting}
          onPressed={form.submitting ? undefined : submit}
        />
      }
    >
      {!isChange && eligibility && <EligibleCard eligibility={eligibility} />}
      <AgentCard spacing={16}>
        <AgentField
          label={texts.agentSlugLabel}
          placeholder="lucky"
          suffixText={agentHostOf('')}
          inputMode="url"
          filter={filterSlug}
          value={form.slug}
          onChange={(text) => notifier(provider).setSlug(text)}
          onDone={isChange ? submit : undefined}
          hint={<SlugHint {...form} />}
        />
        {!isChange && (
          <>
            <AgentField
              label={texts.agentContactLabel}
              placeholder={texts.agentContactHint}
              maxLength={120}
              value={form.contact}
              onChange={(text) => notifier(provider).setContact(text)}
              errorText={
                form.attempted && form.contact.trim() === ''
                  ? texts.agentContactRequired
                  : undefined
              }
            />
            <AgentField
              label={texts.agentChannelLabel}
              placeholder={texts.agentChannelHint}
              minLines={3}
              maxLines={5}
              maxLength={500}
              value={form.channelNote}
              onChange={(text) => notifier(provider).setChannelNote(text)}
            />
          </>
        )}
      </AgentCard>
      {form.error !== null && <InlineMessage answers level="error" message={form.error} />}
      {lacksSlug && <InlineMessage answers level="error" message={texts.agentSlugNotReady} />}
      <p className="caption note">
        {isChange ? texts.agentDomainChangeHint : texts.agentApplyReviewHint}
      </p>
    </AgentPageBody>
  )
}
