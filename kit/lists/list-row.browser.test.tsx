/*
 * Tests rows alone and in sections by what a person meets: what a press sets off, where the
 * keyboard stops, and how corners, lines and heights turn out. `rows` looks them up anew at each
 * call, in the order of the document, so the helpers built on it give one entry per row and can be
 * compared with a plain list after each `show`.
 */
import { Fragment } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { mouse } from '../gestures/testing/mouse.ts'
import { show } from '../testing/show.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { ListRow } from './list-row.tsx'
import { ListSection } from './list-section.tsx'

const rows = () => [...document.querySelectorAll<HTMLElement>('.list-row')]

it('runs its action wherever it is pressed, except on a button of its own', async () => {
  const open = vi.fn()
  const remove = vi.fn()
  const button = (
    <button type="button" onClick={remove}>
      Remove
    </button>
  )
  show(<ListRow title="Laptop" subtitle="Seen today" trailing={button} onTap={open} />)
  const { left, top } = page.getByText('Seen today').element().getBoundingClientRect()
  await userEvent.click(rows()[0]!, { position: { x: left, y: top } })
  // A place near the corner, away from the texts, has to run the action as well.
  await userEvent.click(rows()[0]!, { position: { x: 3, y: 3 } })
  expect(open).toHaveBeenCalledTimes(2)
  await userEvent.click(page.getByRole('button', { name: 'Remove' }))
  // `open` still has its two calls from before: the press on the inner button didn't reach the
  // row's action.
  expect([open.mock.calls.length, remove.mock.calls.length]).toEqual([2, 1])
  await expect
    .element(page.getByRole('button', { name: 'Laptop' }))
    .toHaveAccessibleDescription('Seen today')
})

it('operates its control wherever it is pressed, and is one stop for the keyboard', async () => {
  show(
    <>
      <ListRow title="Start with the system" control={<input type="checkbox" />} />
      <button type="button">Next</button>
    </>,
  )
  await userEvent.click(page.getByText('Start with the system'))
  const control = page.getByRole('checkbox', { name: 'Start with the system' })
  await expect.element(control).toBeChecked()
  // The click leaves the keyboard at the checkbox. One Tab has to lead out of the row; a further
  // stop behind the checkbox would catch it.
  await userEvent.tab()
  expect(document.activeElement).toHaveTextContent('Next')
})

/** Whether there is a line below each row. */
const lines = () =>
  rows().map((row) => {
    // The line is the row's `::after`, and it can be missing in two ways: not laid out at all, or
    // only invisible.
    const { display, visibility } = getComputedStyle(row, '::after')
    return display !== 'none' && visibility === 'visible'
  })

it('rounds the ends of a group and draws lines between its rows, whichever of them show', () => {
  // A child that renders nothing. The section can't tell this from its children, yet the first row
  // that shows has to get the round corners.
  const Nothing = () => null
  const corners = () =>
    rows().map((row) => {
      // Two opposite corners are enough, one for the upper end of the row and one for the lower.
      const { borderStartStartRadius, borderEndEndRadius } = getComputedStyle(row)
      return [borderStartStartRadius, borderEndEndRadius].map((radius) => radius !== '0px')
    })
  show(
    <ListSection title="General" footer="These are all.">
      <Nothing />
      <ListRow title="First" />
      <div>
        <ListRow title="In an element of another" />
      </div>
      <ListRow title="Last" />
    </ListSection>,
  )
  expect(corners()).toEqual([
    [true, false],
    [false, false],
    [false, true],
  ])
  // Three rows have two lines between them; the last row has none below it.
  expect(lines()).toEqual([true, true, false])

  show(
    <ListSection title="General" footer="These are all.">
      <ListRow title="Alone" />
    </ListSection>,
  )
  expect(corners()).toEqual([[true, true]])
  expect(lines()).toEqual([false])

  show(
    <ListSection title="General" footer="These are all.">
      <Nothing />
    </ListSection>,
  )
  // Without any row, the title and the footer don't take up space either.
  expect(document.querySelector('.list-section')!.clientHeight).toBe(0)
})

it.each([
  ['bare', Fragment],
  ['wrapped', 'div'],
] as const)(
  'draws no line beside a %s row that is wrong, pressed or has the keyboard',
  async (_, Wrap) => {
    const show4 = (wrong: boolean) =>
      show(
        <ListSection>
          <ListRow title="1" />
          <Wrap>
            <ListRow title="2" onTap={() => {}} />
          </Wrap>
          <Wrap>
            <ListRow title="3" error={wrong} />
          </Wrap>
          <ListRow title="4" />
          <ListRow title="5" />
        </ListSection>,
      )
    show4(true)
    // The third row is wrong, so the lines above and below it go: those of rows 2 and 3. Row 5 has
    // none in any case, being the last.
    expect(lines()).toEqual([true, false, false, true, false])
    show4(false)
    expect(lines()).toEqual([true, true, true, true, false])
    // Row 2 is the only one with an action, so Tab stops there, and the lines of rows 1 and 2 go.
    await userEvent.tab()
    expect(lines()).toEqual([false, false, true, true, false])
    // Takes the keyboard away from row 2 first. Otherwise its lines would be missing already, and
    // the press would prove nothing.
    await userEvent.click(rows()[4]!)
    await mouse.press(100, rows()[1]!.getBoundingClientRect().top + 5)
    // Read while the button is down, but compared only after `lift`, so that a failure doesn't
    // leave the mouse pressed for later tests.
    const whilePressed = lines()
    await mouse.lift()
    expect(whilePressed).toEqual([false, false, true, true, false])
  },
)

it('is as high as its texts need, and never lower than a finger', () => {
  show(
    <>
      <ListRow title="One line" />
      <ListRow title="Title" subtitle="Subtitle" />
    </>,
    { ...defaultTheme(), platform: 'android' },
  )
  // One line of text gets the least height, 56; title and subtitle together need 6 more.
  expect(rows().map(({ offsetHeight }) => offsetHeight)).toEqual([56, 62])
})
