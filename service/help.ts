import { secret } from './accounts.ts'
import { programme, textOf } from './programme.ts'

/** Where people find help: the support, and the pages of the console. */
export const helpProgramme = programme(({ origins }) => ({
  operations: {
    'POST guest/support/session': ({ data }) => ({
      html: data.visitor_key ? '<h1>Welcome back</h1>' : '<h1>Welcome</h1>',
      visitor_key: data.visitor_key ?? secret(),
    }),
    'POST user/support/session': () => ({ html: '<h1>Your questions</h1>' }),
    'POST user/getQuickLoginUrl': ({ data }) =>
      `${origins.console}/#/login?verify=${secret()}&redirect=${textOf(data.redirect)}`,
  },
}))
