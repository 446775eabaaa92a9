import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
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
  onTestFinished(dropStrayPresses())
})

const pointers = { finger, mouse }

async function tap(pointer: typeof finger, x: number, y = 50) {
  await pointer.press(x, y)
  await pointer.lift()
}

/** "Next" makes room for what lies below it. "Beside" stays, and so does a way back, on one page after another. */
function Pages() {
  const [page, setPage] = useState(0)
  const place = (left: number) =>
    ({ position: 'fixed', left, top: 20, width: 60, height: 60 }) as const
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
    await tap(pointer, 130)
    await tap(pointer, 150)
    expect(done).toEqual(['next'])
    expect(document.activeElement).toBe(document.body)
    await expect.poll(() => tap(pointer, 130).then(() => done)).toContain('below')
  },
)

test.each(Object.entries(pointers))('nothing that a quick %s means is lost', async (_, pointer) => {
  show(<Pages />)
  for (const x of [165, 165, 155, 200, 30, 30, 30]) await tap(pointer, x)
  expect(done).toEqual(['beside', 'beside', 'next', 'beside', 'back', 'back', 'back'])
})

test.each(Object.entries(pointers))(
  'a %s can drag what it has just uncovered',
  async (_, pointer) => {
    show(<Pages />)
    await tap(pointer, 130)
    await pointer.draw({ x: 130, y: 50 }, { x: 130, y: 90 })
    await pointer.lift()
    expect(done).toEqual(['next', 'dragged'])
  },
)

test('keys and clicks without a pointer are never dropped, but those of a held key', async () => {
  show(<Pages />)
  await tap(mouse, 130)
  const below = document.querySelectorAll('button')[1]!
  below.click()
  below.focus()
  await userEvent.keyboard('{Enter>3/}')
  expect(done).toEqual(['next', 'below', 'below'])
})
