/*
 * Checks in a real browser which quick second presses `dropStrayPresses` drops and which it lets
 * through. The small components place buttons at fixed spots, and each handler adds a name to
 * `done`, so a dropped press shows as a name that is absent. Tests come in pairs of concern: what
 * a second tap must not hit, and what must still work at full speed. Most run for both finger and
 * mouse; the last ones cover the keyboard. Helpers replace the clocks, so a test that mocks one
 * must restore it before it polls for a press that counts again.
 */
import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '../testing/show.tsx'
import { onDrag } from './on-drag.ts'
import { dropStrayPresses } from './stray-presses.ts'
import { finger } from './testing/finger.ts'
import { mouse } from './testing/mouse.ts'

/** What has been pressed and dragged. */
let done: string[]
beforeEach(() => {
  done = []
  // Starts listening now and hands the returned stop function to the test's end, so that no
  // listeners or remembered press reach the next test.
  onTestFinished(dropStrayPresses())
})

const pointers = { finger, mouse }

async function tap(pointer: typeof finger, x: number, y = 50) {
  await pointer.press(x, y)
  await pointer.lift()
}

/** Taps while the clock stands still, however slow the machine is. */
async function tapAtOnce(pointer: typeof finger, ...places: number[]) {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  for (const x of places) await tap(pointer, x)
  clock.mockRestore()
}

/** Taps with the clocks a second slow, so that the test needn't wait. */
async function tapSecondAgo(pointer: typeof finger, x: number) {
  // The inner `clock.now()` already goes through the new spy, which still calls the real clock, so
  // each clock then stands at one second ago.
  const clocks = [Date, performance].map((clock) =>
    vi.spyOn(clock, 'now').mockReturnValue(clock.now() - 1000),
  )
  await tap(pointer, x)
  // `noteAnswer` reads the clock in a timer. This later timer lets it do so while the clocks are
  // slow; the press then counts as answered about 1000 ms ago, well past the 350 ms of
  // `reactionMs`.
  await new Promise((resolve) => setTimeout(resolve))
  for (const clock of clocks) clock.mockRestore()
}

/** "Next" makes room for what lies below it. "Beside" stays, and so does a way back, on one page after another. */
function Pages() {
  const [page, setPage] = useState(0)
  // With a top of 20 and a height of 60, the default `y` of 50 is the middle. Across, "back"
  // covers 0 to 60, "next" or "below" 100 to 160, and "beside" 160 to 220.
  const place = (left: number) =>
    ({ position: 'fixed', left, top: 20, width: 60, height: 60 }) as const
  // `push` returns the new length, which is at least 1, so the `&&` lets `setPage` run each time.
  // The keys make React create new elements for a new page instead of reusing the pressed one.
  return (
    <div className="app-bar">
      <div key={page} className="leading">
        <button
          type="button"
          style={place(0)}
          onClick={() => done.push('back') && setPage(page + 1)}
        />
      </div>
      {page === 0 ? (
        <button type="button" style={place(100)} onClick={() => done.push('next') && setPage(1)} />
      ) : (
        <button
          key="below"
          type="button"
          style={place(100)}
          onClick={() => done.push('below')}
          ref={(below) =>
            onDrag(below!, {
              accepts: () => true,
              onStart: () => done.push('dragged'),
              onMove() {},
              onEnd() {},
            })
          }
        />
      )}
      <button type="button" style={place(160)} onClick={() => done.push('beside')} />
    </div>
  )
}

test.each(Object.entries(pointers))(
  'the second tap of a %s does nothing to what the first has uncovered, and the next one does',
  async (_, pointer) => {
    show(<Pages />)
    // 150 is 20 pixels from 130, within `doubleTapSlop`, and by then "below" lies there.
    await tapAtOnce(pointer, 130, 150)
    expect(done).toEqual(['next'])
    // The dropped tap's `mousedown` is cancelled too, so it moves no focus.
    expect(document.activeElement).toBe(document.body)
    // Taps until one gets through. Dropped taps don't replace the remembered press, so they don't
    // prolong the wait.
    await expect.poll(() => tap(pointer, 130).then(() => done)).toContain('below')
  },
)

/** As the button of a connection does, it offers the opposite once it is pressed. */
function Toggle() {
  const [isOn, setIsOn] = useState(false)
  const label = isOn ? 'off' : 'on'
  return (
    <button
      type="button"
      aria-label={label}
      style={{ position: 'fixed', left: 220, top: 20, width: 60, height: 60 }}
      onClick={() => setIsOn(done.push(label) > 0)}
    />
  )
}

test.each(Object.entries(pointers))(
  'the second tap of a %s does not take back what the first has done, and may go beside it',
  async (_, pointer) => {
    show(
      <>
        <Pages />
        <Toggle />
      </>,
    )
    // The second tap finds the same button, but its label has changed from "on" to "off", so it is
    // dropped. The third lands on "beside", 20 pixels away; it counts, since the toggle is still
    // where the first tap was.
    await tapAtOnce(pointer, 230, 230, 210)
    expect(done).toEqual(['on', 'beside'])
  },
)

/** Closes, or is renamed, only when the service has answered. */
function Question({ answer }: { answer: 'open' | 'closed' | 'renamed' }) {
  const place = { position: 'fixed', left: 280, top: 20, width: 60, height: 60 } as const
  const press = (name: string) => () => void done.push(name)
  // Both buttons have the same place, and the later one lies on top, so "below" can be reached
  // only when the answer is "closed".
  return (
    <>
      <button type="button" style={place} onClick={press('below')} />
      {answer !== 'closed' && (
        <button
          type="button"
          aria-label={answer === 'open' ? 'agree' : 'revoke'}
          style={place}
          onClick={press(answer === 'open' ? 'agree' : 'revoke')}
        />
      )}
    </>
  )
}

test.each(
  Object.values(pointers).flatMap((pointer) =>
    (['closed', 'renamed'] as const).map((answer) => ({ pointer, answer })),
  ),
)(
  'an impatient second tap does nothing to what a late answer has just $answer',
  async ({ pointer, answer }) => {
    show(<Question answer="open" />)
    await tapSecondAgo(pointer, 310)
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now())
    // The observer takes this change as the answer to the first tap and starts the reaction time
    // anew. Without that, the tap a second ago would be too old to drop anything.
    show(<Question answer={answer} />)
    await tap(pointer, 310)
    clock.mockRestore()
    expect(done).toEqual(['agree'])
    const next = answer === 'closed' ? 'below' : 'revoke'
    await expect.poll(() => tap(pointer, 310).then(() => done)).toContain(next)
  },
)

test('a tap counts where the person has scrolled the last one away', async () => {
  show(<Question answer="open" />)
  await tapSecondAgo(mouse, 310)
  // The wheel stops the wait for an answer, so the removal below doesn't renew the time of the
  // first tap, and the second one counts.
  dispatchEvent(new WheelEvent('wheel'))
  show(<Question answer="closed" />)
  await tap(mouse, 310)
  expect(done).toEqual(['agree', 'below'])
})

test.each(Object.entries(pointers))('nothing that a quick %s means is lost', async (_, pointer) => {
  show(<Pages />)
  // 165 twice is the same control. 155 is "next", but "beside" is still at 165. 200 is 45 pixels
  // from 155, more than the 32 of a double tap. At 30, each page has a new back button, which
  // counts as the same control.
  await tapAtOnce(pointer, 165, 165, 155, 200, 30, 30, 30)
  expect(done).toEqual(['beside', 'beside', 'next', 'beside', 'back', 'back', 'back'])
})

test.each(Object.entries(pointers))(
  'a %s can drag what it has just uncovered',
  async (_, pointer) => {
    show(<Pages />)
    await tap(pointer, 130)
    // The 40 pixels of movement exceed the 8 after which `drop` repeats the `pointerdown`, so
    // `onDrag` gets its press. The click stays dropped, hence no "below".
    await pointer.draw({ x: 130, y: 50 }, { x: 130, y: 90 })
    await pointer.lift()
    expect(done).toEqual(['next', 'dragged'])
  },
)

test('a second Enter does nothing to what the first has given the focus, until another key is pressed', async () => {
  show(<Pages />)
  const [, next, beside] = document.querySelectorAll('button')
  next!.addEventListener('click', () => beside!.focus())
  next!.focus()
  // A press answered at Infinity doesn't age past `reactionMs`, so only another key can end the
  // dropping, not a slow machine.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(Infinity)
  await userEvent.keyboard('{Enter}{Enter}')
  expect(done).toEqual(['next'])
  // The space differs from the remembered Enter, so it counts and is remembered instead. The first
  // Enter then differs from the space, and the second finds its own button unchanged.
  await userEvent.keyboard(' {Enter}{Enter}')
  expect(done).toEqual(['next', 'beside', 'beside', 'beside'])
  clock.mockRestore()
})

test('a second Enter answers at once what the first has opened', async () => {
  show(<Pages />)
  const [, , beside] = document.querySelectorAll('button')
  const question = document.createElement('button')
  question.addEventListener('click', () => done.push('agree'))
  onTestFinished(() => question.remove())
  beside!.addEventListener('click', () => {
    // Appended to the end of the body, the question follows "beside" in the document, which
    // `isStrayKey` takes as something opened by the press. Placed before it, the second Enter
    // would be dropped.
    document.body.append(question)
    question.focus()
  })
  beside!.focus()
  await userEvent.keyboard('{Enter}{Enter}')
  expect(done).toEqual(['beside', 'agree'])
})

test('keys and clicks without a pointer are never dropped, but those of a held key', async () => {
  show(<Pages />)
  await tap(mouse, 130)
  const below = document.querySelectorAll('button')[1]!
  // A click from code has a `detail` of 0, so it passes although the mouse has just uncovered this
  // button.
  below.click()
  below.focus()
  // Holds Enter for three `keydown` events. The first counts, as the remembered press was no key;
  // the two repeats are dropped, so "below" is added once here.
  await userEvent.keyboard('{Enter>3/}')
  expect(done).toEqual(['next', 'below', 'below'])
})
