/*
 * Drives the domain routing page in a browser and checks what it shows and what is stored. The
 * first test takes one list through a refused address, a normalized name, a duplicate, a wildcard
 * and a deletion, so its steps depend on the entries left by earlier ones. The second makes saving
 * fail and expects a message and no new row.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { showPage } from '../../account/testing/show-page.tsx'
import { SimpleDomainRoutingPage } from './page.tsx'
import { domainRoutingProvider } from './routes.ts'

/**
 * The exact match keeps "shop.test" from also finding "*.shop.test".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const domain = page.getByRole('textbox', { name: 'Domain' })

test('a person adds and removes domain routes', async () => {
  const { kept } = await showPage(<SimpleDomainRoutingPage />)
  // While nothing is stored, parsing undefined throws, which makes `waitFor` try again.
  const routes = () => vi.waitFor(() => JSON.parse(kept.values().next().value!), waitTimeoutMs)

  await button('Add domain').click()
  await domain.fill('10.0.0.1')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText(/Enter a domain/)).toBeVisible()
  await domain.fill(' Shop.TEST. ')
  await userEvent.keyboard('{Enter}')
  await expect.element(button('shop.test')).toHaveAccessibleDescription('Current line')

  // The former sheet must be gone before the next one opens, or the queries could find the fields
  // of both.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button('Add domain').click()
  await domain.fill('shop.test')
  await button('Save').click()
  await expect.element(page.getByText(/already exists/)).toBeVisible()
  await domain.fill('*.shop.test')
  await page.getByText('Direct', { exact: true }).click()
  await button('Save').click()
  await expect.element(button('*.shop.test')).toHaveAccessibleDescription('Direct')
  expect(await routes()).toEqual({ 'shop.test': 'proxy', '*.shop.test': 'direct' })

  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button('shop.test').click()
  await button('Delete').click()
  await expect.element(button('shop.test')).not.toBeInTheDocument()
  expect(await routes()).toEqual({ '*.shop.test': 'direct' })
})

test('a person reads that their domain routes could not be saved', async () => {
  const { state } = await showPage(<SimpleDomainRoutingPage />)
  await button('Add domain').click()
  // Set on the page's own notifier before Enter submits, so that the rejection reaches the page's
  // error handling.
  vi.spyOn(state.notifier(domainRoutingProvider), 'save').mockRejectedValue(new Error('Disk full'))
  await domain.fill('shop.test')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Could not save domain routing.')).toBeVisible()
  await expect.element(button('shop.test')).not.toBeInTheDocument()
})
