/*
 * Checks how the text and search fields treat typing, undo, composition, errors and focus. A small
 * stateful parent feeds each accepted text back as `value`, as a controlled field needs. Real key
 * presses and editing commands are used where the caret or the undo history matters, and made-up
 * events only for composition.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { IconButton } from '../controls/icon-button.tsx'
import { show } from '../testing/show.tsx'
import { SearchField } from './search-field.tsx'
import { TextField } from './text-field.tsx'

/**
 * `\D` also matches full-width digits, so these survive only because the field turns them into
 * plain ones before it filters.
 */
const digits = (text: string) => text.replace(/\D/g, '')

/** A field that takes digits only. */
function showPort(initial = '', onChange?: (port: string) => void) {
  // Each call defines a new component type, so React mounts a fresh field that starts from
  // `initial`.
  const Port = () => {
    const [port, setPort] = useState(initial)
    const change = (text: string) => {
      onChange?.(text)
      setPort(text)
    }
    return <TextField aria-label="Port" value={port} onChange={change} filter={digits} />
  }
  show(<Port />)
  return page.getByLabelText('Port').element() as HTMLInputElement
}

test('takes only what may be written, and leaves the caret where somebody writes', async () => {
  const changed = vi.fn()
  const input = showPort('8080', changed)
  await userEvent.click(input)
  input.setSelectionRange(2, 2)
  await userEvent.keyboard('x1-2')
  expect(input.value).toBe('801280')
  expect(input.selectionStart).toBe(4)
  // There is one call for each key. A refused key reports the unchanged text: "x" makes 80x80,
  // which is filtered back to 8080. The caret goes after the kept part before it, so "1" and "2"
  // land side by side.
  expect(changed.mock.calls.flat()).toEqual(['8080', '80180', '80180', '801280'])
})

test('undo and redo pass over what may not be written', async () => {
  const input = showPort()
  input.focus()
  await userEvent.keyboard('8x')
  // The text menu pastes by this command.
  document.execCommand('insertText', false, '０y8')
  const texts: string[] = []
  const undo = '{Control>}z{/Control}'
  const redo = '{Control>}{Shift>}z{/Shift}{/Control}'
  // `{End}` changes no text, but lets the first entry record the paste after filtering: 8０y8 has
  // become 808. When undo or redo reaches a text that the filter would change, the field repeats
  // the command, so 8x and 8０y8 never show up.
  for (const keys of ['{End}', undo, undo, redo, redo]) {
    await userEvent.keyboard(keys)
    texts.push(input.value)
  }
  expect(texts).toEqual(['808', '8', '', '8', '808'])
})

test('leaves a character alone while it is being composed', async () => {
  const input = showPort()
  const write = (text: string, isComposing: boolean) => {
    // React puts its own `value` setter on the element to track changes. Calling the prototype's
    // setter bypasses that, so React takes the text for typed input.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text)
    input.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing }))
  }
  write('ｎ', true)
  expect(input.value).toBe('ｎ')
  write('ｎ７', true)
  // A composition event has no `isComposing`, so the filter now applies: ｎ７ becomes n7, then 7.
  // The field has no focus here, so the text comes back through `onChange` and not through an
  // editing command.
  input.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  await expect.poll(() => input.value).toBe('7')
})

test('says what is wrong, also to those who hear it', async () => {
  show(<TextField aria-label="Code" value="?" onChange={() => {}} errorText="No such code" />)
  const field = page.getByLabelText('Code')
  await expect.element(field).toBeInvalid()
  await expect.element(field).toHaveAccessibleDescription('No such code')
})

test('a press beside the text goes into the field, and one on its button leaves it there', async () => {
  const reveal = vi.fn()
  const eye = <IconButton tooltip="Show" onClick={reveal} />
  show(
    <TextField
      aria-label="Amount"
      prefixText="¥ "
      suffixIcon={eye}
      value="5"
      onChange={() => {}}
    />,
  )
  const field = page.getByLabelText('Amount')
  await userEvent.click(page.getByText('¥'))
  await expect.element(field).toHaveFocus()
  // The frame prevents the default of the mouse press, which would move the focus to the button.
  // The click still arrives.
  await userEvent.click(page.getByRole('button', { name: 'Show' }))
  expect(reveal).toHaveBeenCalledOnce()
  await expect.element(field).toHaveFocus()
})

test('a search is emptied with one press, and goes on at once if it had the focus', async () => {
  const Search = () => {
    const [query, setQuery] = useState('')
    return <SearchField value={query} onChange={setQuery} />
  }
  show(
    <>
      <button type="button">Before</button>
      <Search />
    </>,
  )
  const field = page.getByRole('searchbox', { name: 'Search' })
  // The locator is looked up at each use, as the button exists only while there is text.
  const clear = page.getByRole('button', { name: 'Clear search' })
  await userEvent.click(field)
  await userEvent.keyboard('tokyo')
  await userEvent.click(clear)
  // Enter presses the focused clear button, which vanishes with the text. Unless the focus moved
  // to the field first, "rome" would go nowhere.
  await userEvent.keyboard('paris{Tab}{Enter}rome')
  await expect.element(field).toHaveValue('rome')

  const before = page.getByRole('button', { name: 'Before' })
  await userEvent.click(before)
  // With a pointer the button never gets the focus, so clearing must not pull it into the field.
  await userEvent.click(clear)
  await expect.element(field).toHaveValue('')
  await expect.element(before).toHaveFocus()
})
