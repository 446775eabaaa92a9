/*
 * Feeds texts into the host's `IncomingLinks` and checks which handler gets which link, and in
 * what order. `told` collects the calls of both listeners, and `come` adds links and takes out
 * what has been told since the last time.
 */
import { expect, test, vi } from 'vitest'
import { IncomingLinks } from '../../../host/desktop/links.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { linkManagerProvider } from './link-manager.ts'

test('sorts links, those too that came before anybody listened', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const incomingLinks = new IncomingLinks()
  const state = await testContainer([], { incomingLinks })
  const told: [who: string, what: string, link?: string][] = []
  const listen = (who: string) =>
    state.notifier(linkManagerProvider).initAppLinksListen({
      onActivate: () => told.push([who, 'activate']),
      onLink: ({ href }) => told.push([who, 'link', href]),
      onConfigUrl: (url) => told.push([who, 'config', url]),
    })
  const come = async (...links: string[]) => {
    for (const link of links) incomingLinks.add(link)
    // Waits for the first call, as links may arrive later; `splice` then empties `told` for the
    // next step.
    await expect.poll(() => told.length).toBeGreaterThan(0)
    return told.splice(0)
  }

  incomingLinks.add('torvane://invite?code=A1')
  listen('first')
  expect(await come()).toEqual([['first', 'link', 'torvane://invite?code=A1']])
  expect(await come('https://host.test', 'no link', 'torvane://activate')).toEqual([
    ['first', 'activate'],
  ])
  // Replaces the first handlers: from here on, 'first' is told nothing.
  listen('second')
  expect(await come('torvane://activate?code=A1')).toEqual([
    ['second', 'link', 'torvane://activate?code=A1'],
  ])
  const [offer, blank] = ['url=%20https://host.test/s%20', 'url=%20'].map(
    (query) => `clash://install-config?${query}`,
  )
  // Spaces around the URL are trimmed; a blank one offers no profile, so only `onLink` runs.
  expect(await come(offer!, blank!)).toEqual([
    ['second', 'link', offer],
    ['second', 'config', 'https://host.test/s'],
    ['second', 'link', blank],
  ])
})
