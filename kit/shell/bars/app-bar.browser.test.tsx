/*
 * Renders an app bar in a real browser at phone width, because the check depends on how the title
 * really wraps.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../testing/show.tsx'
import { ViewScope } from '../view-scope.ts'
import { AppBar } from './app-bar.tsx'

test('a title that is too long for one line is whole in two, within the bar', async () => {
  await page.viewport(390, 700)
  const buttons = <div style={{ width: 160 }} />
  show(
    <ViewScope value="mobile">
      <AppBar title="App access control" titleStyle="headline" leading="Back" actions={buttons} />
    </ViewScope>,
  )
  const title = page.getByText('App access control').element()
  // Text that is cut off makes the scroll size larger than the client size, so equality in both
  // directions means the whole title shows.
  expect(title.scrollWidth).toBe(title.clientWidth)
  expect(title.scrollHeight).toBe(title.clientHeight)
  const [{ height }, bar] = [title, title.closest('header')!].map((element) =>
    element.getBoundingClientRect(),
  ) as [DOMRect, DOMRect]
  expect(height).toBeLessThan(bar.height)
})
