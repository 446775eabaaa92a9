/*
 * Hands a signed-in user over from the app to the browser by a token that works once. The app asks
 * for a URL and gets the token in its fragment; the entrance page posts it back, and the service
 * trades it for the account's address and the page's title. Tokens are held in memory, so they
 * don't outlive the running service.
 */
import { secret } from '../accounts.ts'
import { minute } from '../clock.ts'
import { page } from '../pages/frame.ts'
import { html } from '../pages/html.ts'
import { hidden, table } from '../pages/pieces.ts'
import { gigabyte, plans } from '../plans.ts'
import { programme, Refusal, textOf, wrongField } from '../programme.ts'

/** Where people manage their account in the browser. The app sends them there with a token that signs them in. */
export const consoleProgramme = programme(({ clock, origins }) => {
  const tokens = new Map<string, { email: string; destination: string; until: number }>()
  return {
    operations: {
      'POST user/getQuickLoginUrl': ({ data, session }) => {
        const redirect = textOf(data.redirect)
        const destination = destinations.get(redirect)
        // Unknown names are refused before a token exists. The `redirect` put into the URL below
        // is therefore one of the map's keys, which need no escaping.
        if (!destination) throw wrongField('redirect', 'REDIRECT_UNKNOWN', 'There is no such page.')
        const token = secret()
        tokens.set(token, {
          email: session.account.email,
          destination,
          until: clock.now() + minute,
        })
        return `${origins.console}/#/login?verify=${token}&redirect=${redirect}`
      },
    },
    pages: {
      'GET /': entrance,
      'POST /console/': ({ form: { verify = '' } }) => {
        const admitted = tokens.get(verify)
        // Deleted before anything is answered, so a second post of the same token meets the
        // refusal below.
        tokens.delete(verify)
        if (!admitted) {
          throw new Refusal(
            403,
            'TOKEN_INVALID',
            'This link has been used or is too old. Open the page from the app again.',
          )
        }
        return page(
          admitted.destination,
          html`<p role="status">Signed in as ${admitted.email}.</p>
          <p class="muted">Here the real console would show this page of your account.</p>`,
        )
      },
    },
    // Posting a token doesn't compare `until`, so expiry depends on this having run first. A token
    // made at second 1000 lasts until 1060, and is dropped at exactly 1060.
    catchUp() {
      for (const [token, { until }] of tokens) if (until <= clock.now()) tokens.delete(token)
    },
  }
})

/**
 * From the name that the app sends to the title that is shown.
 */
const destinations = new Map([
  ['dashboard', 'Dashboard'],
  ['plan', 'Plans'],
  ['order', 'Orders'],
  ['traffic', 'Traffic'],
  ['invite', 'Invitations'],
  ['ticket', 'Support tickets'],
  ['knowledge', 'Guides'],
  ['profile', 'Profile'],
  ['node', 'Lines'],
])

/** Browsers don't send the URL's fragment, so a script posts the token from it. Visitors without one see the plans. */
const entrance = () =>
  page(
    'Plans',
    html`<section>${table(
      ['Plan', 'Traffic', 'Devices'],
      Object.values(plans).map(({ name, traffic, deviceLimit }) => [
        name,
        `${traffic / gigabyte} GB`,
        deviceLimit ?? 'Any number',
      ]),
    )}</section>
    <form action="/console/" method="post" hidden>${hidden('verify', '')}</form>
    <script>
      const [place, query] = location.hash.split('?')
      if (place === '#/login') {
        document.body.hidden = true
        document.forms[0].verify.value = new URLSearchParams(query).get('verify')
        document.forms[0].submit()
      }
    </script>`,
  )
