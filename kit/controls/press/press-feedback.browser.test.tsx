/*
 * Renders one surface of each kind, presses them by key, mouse and touch, and compares the effects
 * that appear with those expected on each platform. Flashes are seen as calls of `animate`,
 * sparkles as nodes added to a surface, so the real effects run in both cases.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ListRow } from '../../lists/list-row.tsx'
import { show } from '../../testing/show.tsx'
import type { TargetPlatform } from '../../theme/platform.ts'
import { TextButton } from '../button.tsx'
import { Card } from '../card.tsx'
import { Switch } from '../switch.tsx'
import { usePressFeedback } from './press-feedback.ts'

/** Returns a function that lists the effects so far, as "flash" or "sparkle" and the text of the surface. */
function showSurfaces(platform: TargetPlatform): () => string[] {
  const Surfaces = () => {
    usePressFeedback(platform)
    return (
      <>
        <TextButton>Button</TextButton>
        <ListRow title="Row" onTap={() => {}} />
        <ListRow title="Label" control={<Switch value onChange={() => {}} />} />
        <Card onPressed={() => {}}>
          Card <input aria-label="Field" />
        </Card>
      </>
    )
  }
  show(<Surfaces />)
  const animate = vi.spyOn(Element.prototype, 'animate')
  const sparkling: Node[] = []
  const changes = new MutationObserver((records) => {
    // A sparkle also removes its canvas at the end; that record has no added nodes and must not
    // count as a second sparkle.
    sparkling.push(
      ...records.filter(({ addedNodes }) => addedNodes.length > 0).map(({ target }) => target),
    )
  })
  changes.observe(document.querySelector('main')!, { childList: true, subtree: true })
  // The spy sits on the shared prototype and would otherwise go on recording in later tests.
  onTestFinished(() => animate.mockRestore())
  const named = (effect: string, surfaces: Node[]) =>
    surfaces.map(({ textContent }) => `${effect} ${textContent!.trim()}`)
  // Flashes are listed before sparkles, whatever their order in time.
  return () => [...named('flash', animate.mock.contexts as Node[]), ...named('sparkle', sparkling)]
}

async function pressByKey(name: string) {
  page.getByRole('button', { name }).element().focus()
  await userEvent.keyboard('{Enter}')
}

test.each([
  { platform: 'linux', shown: ['flash Button', 'flash Row'] },
  { platform: 'android', shown: ['flash Button', 'sparkle Row'] },
] as const)('a key on $platform shows $shown', async ({ platform, shown }) => {
  const seen = showSurfaces(platform)
  await pressByKey('Button')
  await pressByKey('Row')
  await expect.poll(seen).toEqual(shown)
  await expect.poll(() => document.querySelector('.sparkle')).toBeNull()
})

test.each([
  { platform: 'linux', shown: ['flash Button'] },
  { platform: 'android', shown: ['flash Button', 'sparkle Label', 'sparkle Row'] },
] as const)('pointers on $platform show $shown', async ({ platform, shown }) => {
  const seen = showSurfaces(platform)
  const touch = (name: string, end: 'pointerup' | 'pointercancel') => {
    const button = page.getByRole('button', { name }).element()
    for (const type of ['pointerdown', end]) {
      button.dispatchEvent(
        new PointerEvent(type, { isPrimary: true, pointerType: 'touch', bubbles: true }),
      )
    }
  }
  // The field claims this press, so the card around it shows nothing.
  await page.getByRole('textbox').click()
  await page.getByText('Label').click()
  // A cancelled touch, as when scrolling begins, ends before the 100 ms are over and shows
  // nothing, while the lifted one below sparkles at once.
  touch('Card', 'pointercancel')
  touch('Row', 'pointerup')
  // This flash is expected on both platforms, so the list can't match before the pointer presses
  // are through.
  await pressByKey('Button')
  await expect.poll(seen).toEqual(shown)
})
