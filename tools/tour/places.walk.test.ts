import { expect, test } from 'vitest'
import { buttonTo, placesOf, tour, visitors } from '../testing/places.ts'
import { rest, walkIn, ways } from '../testing/ways.ts'

const tours = ways.flatMap((way) => visitors.map((visitor) => ({ visitor, ...way })))

test.for(tours)('$visitor gets everywhere $name', async ({ visitor, ...way }) => {
  const as = visitor === 'guest' ? undefined : visitor
  const { page, app, texts, isWide, inspect } = await walkIn(way, { as })
  await tour(placesOf(visitor, texts, isWide), {
    async enter(place) {
      await way.hands.press(buttonTo(app, place))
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
