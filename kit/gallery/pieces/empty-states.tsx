/*
 * Shows the states of a list side by side with a way to replay them: a counter serves as the key
 * of their container, and raising it mounts everything below afresh. The search field drives a
 * NullStatusSwitcher with three flags for loading, emptiness and searching, worked out from its
 * own state.
 */
import { useState } from 'react'
import { FilledButton, OutlinedButton } from '../../controls/button.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { ActivityRelay } from '../../indicators/activity-relay.tsx'
import { ListRow } from '../../lists/list-row.tsx'
import { ListSection } from '../../lists/list-section.tsx'
import { NullStatus } from '../../status/null-status.tsx'
import { NullStatusSwitcher } from '../../status/null-status-switcher.tsx'
import './empty-states.css'

/** What a list shows while it loads, when it is empty, and when it could not be loaded. */
export function EmptyStates() {
  // Used as a key, not as a number to show. Going from 0 to 1 makes React drop the old subtree, so
  // Search also starts again, loading and with its initial text. Without the key the buttons would
  // change nothing.
  const [shown, setShown] = useState(0)
  return (
    <>
      <OutlinedButton onClick={() => setShown(shown + 1)}>Show them again</OutlinedButton>
      <div key={shown} className="empty-states">
        <NullStatus illustration={{ glyph: Glyphs.clipboard }} title="No notices yet" />
        <NullStatus
          illustration={{ glyph: Glyphs.clear, isError: true }}
          title="The list could not be loaded"
          message="The service does not answer. It may be back in a minute."
          action={<FilledButton onClick={() => setShown(shown + 1)}>Try again</FilledButton>}
        />
        <Search />
      </div>
    </>
  )
}

const lines = ['Amsterdam', 'Berlin', 'Dublin', 'London', 'Lisbon', 'Madrid', 'Oslo', 'Paris']

function Search() {
  // Goes one way only: Enter ends the loading, and nothing but a new mount brings it back.
  const [isLoading, setIsLoading] = useState(true)
  const [text, setText] = useState('')
  // Filtered even while loading, so text typed before Enter already counts. Case is ignored: "ON"
  // finds London and Lisbon, while "xyz" finds none and sets isEmpty.
  const found = lines.filter((line) => line.toLowerCase().includes(text.toLowerCase()))
  return (
    <div className="search">
      <input
        aria-label="Search"
        placeholder="Search, or Enter to load"
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={({ key }) => key === 'Enter' && setIsLoading(false)}
      />
      <NullStatusSwitcher
        isLoading={isLoading}
        isEmpty={found.length === 0}
        isSearching={text !== ''}
        loading={
          <div className="loading">
            <ActivityRelay />
          </div>
        }
      >
        <div className="found">
          <ListSection>
            {found.map((line) => (
              <ListRow key={line} title={line} />
            ))}
          </ListSection>
        </div>
      </NullStatusSwitcher>
    </div>
  )
}
