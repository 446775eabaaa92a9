/*
 * Shows the kit's text inputs in gallery panels, each input keeping its text in local React state.
 * `Fields` is mounted twice, plain and inside `FilledInputTheme`, so the same set can be compared
 * in both looks. The two copies share no state: typing in one leaves the other as it is. `Field`
 * and `Search` hold the text for inputs whose value nothing else on the page reads.
 */
import { type ComponentProps, useState } from 'react'
import { IconButton } from '../../controls/icon-button.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { FilledInputTheme } from '../../input/input-decorator.tsx'
import { SearchField } from '../../input/search-field.tsx'
import { SelectableText, SelectionArea } from '../../input/selectable-text.tsx'
import { TextField } from '../../input/text-field.tsx'
import { Panel, PanelRow } from '../panel.tsx'
import './text-fields.css'

/** Fields with a frame, filled fields and a search field; also with an error and disabled. */
export function TextFields() {
  return (
    <>
      <Panel>
        <Fields />
      </Panel>
      <Panel>
        <FilledInputTheme>
          <Fields />
        </FilledInputTheme>
      </Panel>
      <Panel>
        <PanelRow name="Search">
          <Search />
        </PanelRow>
        <PanelRow name="SelectableText">
          <SelectableText>TORVANE-2026-WINTER</SelectableText>
        </PanelRow>
        <PanelRow name="SelectionArea">
          <SelectionArea>
            <p>A right click or a resting finger shows the text menu, a finger with handles.</p>
            <p>🇭🇰 Hong Kong #2 🚀 ⚡ 👍🏽 1️⃣</p>
          </SelectionArea>
        </PanelRow>
      </Panel>
    </>
  )
}

function Fields() {
  // Lives here rather than in a `Field`, since the error text depends on it. The start value 12 is
  // below 20, so the error shows at once; an empty field shows none. The filter keeps digits and
  // dots, so "1.2.3" passes it, but `Number` makes that NaN, which is not >= 20, and the error
  // shows.
  const [amount, setAmount] = useState('12')
  return (
    <div className="field-grid">
      <Field placeholder="E-mail address" type="email" autoComplete="email" />
      <Field label="Invitation code" aria-label="Invitation code" />
      <Field placeholder="Not at the moment" disabled />
      <TextField
        aria-label="Amount"
        placeholder="Enter an amount"
        inputMode="decimal"
        prefixText="¥ "
        filter={(text) => text.replace(/[^\d.]/g, '')}
        errorText={amount === '' || Number(amount) >= 20 ? undefined : 'At least ¥ 20'}
        value={amount}
        onChange={setAmount}
      />
      <Field placeholder="From three lines to five" minLines={3} maxLines={5} />
      <Field
        placeholder="Password"
        type="password"
        prefixIcon={<GlyphIcon glyph={Glyphs.clipboard} />}
        suffixIcon={
          <IconButton tooltip="Show password">
            <GlyphIcon glyph={Glyphs.search} />
          </IconButton>
        }
      />
      <Field placeholder="Gift code" suffixText=" days" />
    </div>
  )
}

function Field(props: Omit<ComponentProps<typeof TextField>, 'value' | 'onChange'>) {
  const [text, setText] = useState('')
  // The order of the props matters: an `aria-label` from the caller replaces the placeholder,
  // while `value` and `onChange` come last and so win over the spread.
  return <TextField aria-label={props.placeholder} {...props} value={text} onChange={setText} />
}

function Search() {
  const [text, setText] = useState('')
  return <SearchField value={text} onChange={setText} />
}
