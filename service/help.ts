import { secret } from './accounts.ts'
import type { Programme } from './programme.ts'

/** Where people find help: the support, and the pages of the console. */
export function helpProgramme(consoleOrigin: string): Programme {
  return {
    'POST guest/support/session': ({ data }) => ({
      html: data.visitor_key ? '<h1>Welcome back</h1>' : '<h1>Welcome</h1>',
      visitor_key: data.visitor_key ?? secret(),
    }),
    'POST user/support/session': () => ({ html: '<h1>Your questions</h1>' }),
    'POST user/getQuickLoginUrl': ({ data }) =>
      `${consoleOrigin}/#/login?verify=${secret()}&redirect=${String(data.redirect)}`,
  }
}
