/*
 * Draws the form that adds, changes or deletes the route of one domain. The edited entry is set
 * apart from the rest, and both ways of finishing build a new map from that rest: saving appends
 * the normalized entry, deleting passes on the rest alone. The given map stays unchanged, and the
 * caller receives a complete replacement.
 */
import { useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import {
  type DomainRoute,
  type DomainRoutes,
  normalizeRoutingDomain,
} from '../../core/rules/domain-route.ts'
import { FormPage, FormRow } from '../../elements/pages/form-page.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { SimpleSegmentedControl } from '../../elements/segmented-control.tsx'
import { domainRouteLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'

interface DomainRouteFormProps {
  routes: DomainRoutes
  /** The domain to edit; missing for a new one. */
  domain?: string
  /** Receives the complete new routes. */
  onDone: (routes: DomainRoutes) => void
}

export function DomainRouteForm({ routes, domain, onDone }: DomainRouteFormProps) {
  const texts = useAppLocalizations()
  const [text, setText] = useState(domain ?? '')
  const [route, setRoute] = useState<DomainRoute>((domain && routes.get(domain)) || 'proxy')
  const [error, setError] = useState<string | null>(null)
  // Without the edited entry in this list, it can be saved again under its own name, and a rename
  // replaces the old name instead of adding a second one.
  const others = Array.from(routes).filter(([name]) => name !== domain)

  const save = () => {
    // Duplicates are compared in normalized form, so " Shop.TEST. " collides with "shop.test". A
    // changed entry moves to the end of the map.
    const changed = normalizeRoutingDomain(text)
    if (changed === null) setError(texts.domainRoutingInvalid)
    else if (others.some(([name]) => name === changed)) setError(texts.domainRoutingDuplicate)
    else onDone(new Map([...others, [changed, route]]))
  }
  return (
    <FormPage title={domain ? texts.edit : texts.domainRoutingAdd} errorText={error} onSave={save}>
      <SimpleSection>
        <FormRow
          title={texts.domain}
          placeholder="example.com"
          inputMode="url"
          autoCapitalize="off"
          spellCheck={false}
          value={text}
          hasError={error !== null}
          onChange={(text) => {
            // Typing clears the message; the text is checked again on saving.
            setText(text)
            setError(null)
          }}
        />
      </SimpleSection>
      <SimpleSegmentedControl
        label={texts.domainRouting}
        items={(['direct', 'proxy'] as const).map((way) => [way, domainRouteLabel(way, texts)])}
        value={route}
        onChange={setRoute}
      />
      {domain && <TextButton onClick={() => onDone(new Map(others))}>{texts.delete}</TextButton>}
    </FormPage>
  )
}
