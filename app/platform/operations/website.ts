import { webUriWithoutLogin } from '../../common/addresses/web-uri.ts'
import type { Json } from '../../common/records/json.ts'
import { string } from '../../common/records/kind.ts'
import type { PlatformApi } from '../api.ts'

/** The website's origin; the API's where none is configured. */
export const websiteOrigin = ({ config, endpoints }: PlatformApi): string =>
  config.websiteOrigin ?? endpoints.current

/** The address of a page of the website. */
export function websitePage(
  api: PlatformApi,
  page: 'register' | 'forget' | 'protocol' | 'privacypolicy',
): string {
  const website = websiteOrigin(api)
  return page === 'register' || page === 'forget'
    ? `${api.config.consoleOrigins[0] ?? website}/zhs/account/${page}/`
    : `${website}/zhs/${page}/`
}

/** Returns a URL that signs the person in to a page of the console, once. Never log it. */
export async function quickLoginUrl(
  api: PlatformApi,
  session: string,
  redirect: string,
  signal?: AbortSignal,
): Promise<string> {
  if (!/^[a-z][a-z0-9_-]*$/.test(redirect)) throw new TypeError(`No page is called "${redirect}"`)
  const { consoleOrigins } = api.config
  const consoles = consoleOrigins.length > 0 ? consoleOrigins : [api.config.websiteOrigin]
  const read = (json: Json) => requireQuickLogin(string.fromJson(json), consoles, redirect)
  return await api.request('user/getQuickLoginUrl', read, { data: { redirect }, session, signal })
}

/** The `quickLoginUrl` of the person's support tickets. */
export const supportTicketUrl = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<string> => quickLoginUrl(api, session, 'ticket', signal)

/** Throws unless the URL has the form "https://console.test/#/login?verify=token&redirect=ticket". */
function requireQuickLogin(
  text: string,
  consoles: readonly (string | null)[],
  redirect: string,
): string {
  const url = webUriWithoutLogin(text)
  const [, query] = /^[^/]+:\/\/[^/?#]+\/#\/login\?([^#]*)$/.exec(text) ?? []
  const parameters = new URLSearchParams(query)
  if (
    url &&
    consoles.includes(url.origin) &&
    parameters.get('verify') &&
    parameters.get('redirect') === redirect
  ) {
    return text
  }
  throw new SyntaxError('Invalid platform quick login URL')
}
