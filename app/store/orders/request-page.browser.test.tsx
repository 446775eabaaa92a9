/*
 * Checks in a browser that RequestPage keeps the old answer on the screen while it asks again, and
 * then updates it in place.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { showPage } from '../../account/testing/show-page.tsx'
import { RequestPage } from './request-page.tsx'

test('a person who comes back from an order finds the list as they left it, and then its changes', async () => {
  const second = Promise.withResolvers<string>()
  const answers = [Promise.resolve('Unpaid'), second.promise]
  await showPage(
    <RequestPage title="Orders" ask={() => answers.shift()!}>
      {(answer, askAgain) => (
        <button type="button" onClick={askAgain}>
          {answer}
        </button>
      )}
    </RequestPage>,
  )
  // The pattern ignores case and matches both 'Unpaid' and 'Paid', so the same locator finds the
  // button before and after the change.
  const order = page.getByRole('button', { name: /paid/i })
  await order.click()
  const shown = order.element()
  // Both answers have been taken, so the second request is under way while the first answer still
  // shows.
  expect(answers).toEqual([])
  expect(shown.isConnected).toBe(true)
  second.resolve('Paid')
  await expect.element(order).toHaveTextContent('Paid')
  // The very same element must remain, since a replaced one would lose focus and scroll position.
  expect(order.element()).toBe(shown)
})
