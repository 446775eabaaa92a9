/*
 * Renders a fixed page of localized texts about exit proxies, from an introduction and use cases
 * to requirements and a notice, with a button that leads back. It holds no state and changes no
 * setting. Two small components give the sections and use cases their headings, so the outline
 * stays the same throughout.
 */
import type { ReactNode } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { SimplePage } from '../../elements/pages/page.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './help-page.css'

/** Explains what an exit proxy is for, and what it needs. */
export function Socks5ChainHelpPage() {
  // The protocol hint is the same text that the form shows, so rewording it changes both places.
  const texts = useAppLocalizations()
  // The button leaves through the page's own route and does not wait for the result of `goBack`.
  const { route } = useRoute()
  return (
    <SimplePage title={texts.socks5ChainHelpButton}>
      <article className="socks5-chain-help">
        <h2 className="question">{texts.socks5ChainHelpTitle}</h2>
        <p>{texts.socks5ChainHelpIntro}</p>
        <Card passive radius={24} className="way">
          {texts.socks5ChainHelpRoute}
        </Card>
        <p className="muted">{texts.socks5ChainHelpExit}</p>
        <HelpSection title={texts.socks5ChainHelpScenarios}>
          <UseCase title={texts.socks5ChainHelpAiTitle} text={texts.socks5ChainHelpAi} />
          <UseCase title={texts.socks5ChainHelpTikTokTitle} text={texts.socks5ChainHelpTikTok} />
          <UseCase title={texts.socks5ChainHelpLiveTitle} text={texts.socks5ChainHelpLive} />
          <UseCase
            title={texts.socks5ChainHelpAccountsTitle}
            text={texts.socks5ChainHelpAccounts}
          />
        </HelpSection>
        <HelpSection title={texts.socks5ChainHelpResidentialTitle}>
          <p>{texts.socks5ChainHelpResidential}</p>
        </HelpSection>
        <HelpSection title={texts.socks5ChainHelpPrepareTitle}>
          <p>{texts.socks5ChainHelpPrepare}</p>
          <p>{texts.socks5ChainProtocolHint}</p>
          <p>{texts.socks5ChainHelpWhitelist}</p>
          <p>{texts.socks5ChainSupplyHint}</p>
        </HelpSection>
        <HelpSection title={texts.socks5ChainHelpNoticeTitle}>
          <p>{texts.socks5ChainHelpNotice}</p>
        </HelpSection>
      </article>
      <SimpleActionButton
        label={texts.socks5ChainHelpReturn}
        onPressed={() => void route.goBack()}
      />
    </SimplePage>
  )
}

/**
 * The heading has the same level as the question at the top of the article, so a section stands
 * beside the introduction and not below it.
 */
function HelpSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2>{title}</h2>
      {children}
    </section>
  )
}

/**
 * With its h3 this belongs inside a `HelpSection`; directly in the article it would seem to be
 * part of the section before it.
 */
function UseCase({ title, text }: { title: string; text: string }) {
  return (
    <div>
      <h3>{title}</h3>
      <p className="muted">{text}</p>
    </div>
  )
}
