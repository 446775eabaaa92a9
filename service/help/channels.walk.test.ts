/*
 * Walks through the app to the guide's link, and expects its page, frame included, in the tab that
 * opens.
 */
import { test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

test('a link of the service opens its page', async () => {
  const { app, followLink } = await walk()
  await app.goTo('Me')
  await app.press(/^About/)
  await app.press(/^Guide/)
  const tab = await followLink()
  await tab.getByRole('heading', { name: 'Guide' }).waitFor()
  await tab.getByText('Played on this machine').waitFor()
})
