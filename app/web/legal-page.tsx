/*
 * Looks up the address of one legal text and shows it in a web view that is bound to that
 * address's origin, with links to other websites allowed to open in the browser.
 */
import { useState } from 'react'
import { platformApiProvider } from '../platform/api-provider.ts'
import { websitePage } from '../platform/operations/website.ts'
import { useContainer } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { PlatformWebView } from './web-view.tsx'

export type LegalPage = 'protocol' | 'privacypolicy'

/** One of the service's legal texts, as its website has it. */
export function PlatformLegalSheet({ page }: { page: LegalPage }) {
  const texts = useAppLocalizations()
  const { read } = useContainer()
  // The initializer runs once, so the address stays the same for as long as the sheet is mounted.
  const [url] = useState(() => websitePage(read(platformApiProvider), page))
  return (
    <PlatformWebView
      title={page === 'protocol' ? texts.platformTerms : texts.platformPrivacyPolicy}
      origin={new URL(url).origin}
      initialUrl={url}
      allowExternal
    />
  )
}
