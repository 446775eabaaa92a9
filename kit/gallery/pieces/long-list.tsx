/*
 * Runs a virtual list of about fifty thousand rows whose start can grow and shrink. The number of
 * rows added above shifts both the item count and the mapping from index to row number, and that
 * number is the key by which a row is known.
 */
import { useState } from 'react'
import { TextButton } from '../../controls/button.tsx'
import { ListRow } from '../../lists/list-row.tsx'
import { LumiraList } from '../../lists/lumira-list.tsx'
import { Panel, PanelRow } from '../panel.tsx'
import './long-list.css'

/** Fifty thousand rows, of which some need more room, that keep their place while others come above them. */
export function LongList() {
  const [added, setAdded] = useState(0)
  // Keeps a row's number fixed while its index moves. With 5 added, index 0 is row -5 and the
  // former first row, 0, is at index 5; with 5 removed, index 0 is row 5.
  const numberAt = (index: number) => index - added
  return (
    <Panel>
      <PanelRow name="change">
        <TextButton onClick={() => setAdded(added + 5)}>Add 5 rows above</TextButton>
        <TextButton onClick={() => setAdded(added - 5)}>Remove 5</TextButton>
      </PanelRow>
      <div className="long-list">
        <LumiraList
          itemCount={50_000 + added}
          itemKey={numberAt}
          itemBuilder={(index) => <Row number={numberAt(index)} />}
          separatorExtent={8}
          initialIndex={1000}
        />
      </div>
    </Panel>
  )
}

function Row({ number }: { number: number }) {
  const [presses, setPresses] = useState(0)
  return (
    <ListRow
      title={`Row ${number}`}
      subtitle={number % 3 === 0 ? `Pressed ${presses} times` : undefined}
      trailing={number % 7 === 0 ? 'seventh' : undefined}
      onTap={() => setPresses(presses + 1)}
    />
  )
}
