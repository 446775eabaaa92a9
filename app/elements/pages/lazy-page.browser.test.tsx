/*
 * Drives a lazy page through failure, Retry and a second visit in a real browser, counting the
 * calls of its loader.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { StateContainer } from '../../state/container/container.ts'
import { showScreen } from '../testing/show-screen.tsx'
import { lazyPage } from './lazy-page.tsx'
import { rootNavigatorProvider } from './root-navigator.ts'

test('a page that could not be loaded says so, comes after Retry, and is not fetched again', async () => {
  const load = vi.fn(async () => ({ name }: { name: string }) => <p>Hello, {name}</p>)
  // Only the first call fails. A second failure would make the next Retry reload the whole
  // document, and the test with it.
  load.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const Greeting = lazyPage(load)
  const state = new StateContainer([])
  showScreen(state, 'Home')
  // Creating a lazy page only queues its loader.
  expect(load).not.toHaveBeenCalled()

  const navigator = state.read(rootNavigatorProvider)
  void navigator.push(() => <Greeting name="Ann" />)
  await expect.element(page.getByText('This page could not be loaded.')).toBeVisible()
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByText('Hello, Ann')).toBeVisible()

  void navigator.push(() => <Greeting name="Bob" />)
  await expect.element(page.getByText('Hello, Bob')).toBeVisible()
  // The failed call and the one after Retry. Bob's page takes the component that `lazyPage` has
  // kept.
  expect(load).toHaveBeenCalledTimes(2)
})
