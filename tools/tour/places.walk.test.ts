/*
 * Takes each visitor through their places in every environment. A place's button is pressed,
 * `inspect` gets what should show, and going back must return the focus to that button.
 */
import { expect, test } from 'vitest'
import { environments, rest, walkIn } from '../testing/environments.ts'
import { buttonTo, placesOf, tour, visitors } from '../testing/places.ts'

const tours = environments.flatMap((environment) =>
  visitors.map((visitor) => ({ visitor, ...environment })),
)

test.for(tours)('$visitor gets everywhere $name', async ({ visitor, ...environment }) => {
  // A guest is a walk without an account, not an account of that name.
  const as = visitor === 'guest' ? undefined : visitor
  const { page, app, texts, isWide, inspect } = await walkIn(environment, { as })
  await tour(placesOf(visitor, texts, isWide), {
    async enter(place) {
      await environment.hands.press(buttonTo(app, place))
      await inspect(place.shows)
    },
    async leave(place) {
      await app.back()
      await rest(page)
      const opener = buttonTo(app, place).and(page.locator(':focus'))
      await expect.poll(() => opener.count(), { message: `Focus on ${place.by}` }).toBe(1)
    },
  })
})
