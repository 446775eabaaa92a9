/*
 * Lays out the Me tab in two halves, one for the account and notifications, the other for general
 * settings, support and signing out. The session and the agent state decide which entries appear,
 * and the measured number of columns decides which half holds the connection section. Settings are
 * read from and written to shared providers, so the sections need no props. Larger pages behind
 * the rows are loaded on demand by the constants at the end.
 */
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { DevicesEntry } from '../../account/devices/entry.tsx'
import { advancedFeaturesProvider } from '../../account/plan/active-plan.ts'
import { PlatformScanEntry } from '../../account/scan/entry.tsx'
import { sessionProvider } from '../../account/session/signed-in.ts'
import { PlatformLogoutButton } from '../../account/sign-in/logout-button.tsx'
import { isAgentProvider } from '../../agent/agent.ts'
import { AgentEntry } from '../../agent/entry.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { lazyPage } from '../../elements/pages/lazy-page.tsx'
import { SimpleHalf, SimplePageBody, widthForHalves } from '../../elements/pages/page.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ConfigToggleItem } from '../../elements/rows/config-toggle-item.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { LockMark } from '../../elements/rows/lock-mark.tsx'
import { InviteBanner } from '../../invite/banner.tsx'
import { InviteEntry } from '../../invite/entry.tsx'
import { NotificationsSection } from '../../notices/section.tsx'
import { domainRoutingAllowedProvider } from '../../options/domain-routing/routes.ts'
import { socks5ChainAllowedProvider } from '../../options/exit-chain/chain.ts'
import { ThemeMode } from '../../settings/theme-props.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { appSettingProvider, themeSettingProvider } from '../../state/settings.ts'
import { platformOnlyProvider } from '../../state/view/size.ts'
import { SimpleStoreView } from '../../store/open-store.tsx'
import { PlatformSupportSection } from '../../support/section.tsx'
import { localeLabel, themeModeLabel } from '../../texts/labels.ts'
import { supportedLocales } from '../../texts/locales.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PlatformAccountCard } from '../membership/account-card.tsx'
import { PlatformMembershipCard } from '../membership/card.tsx'
import { useColumns } from '../use-columns.ts'

/** The Me tab, with the account, the settings and the support. */
export function SimpleMeView() {
  const texts = useAppLocalizations()
  // Being signed in adds the scan action, the membership card and the agent entry. The agent state
  // is separate: it hides the invite banner and the invite entry, but not the agent entry.
  const isSignedIn = useProvider(sessionProvider) !== null
  const isAgent = useProvider(isAgentProvider)
  // Used twice, and both uses must agree: it lets the page body place the halves side by side, and
  // it decides the width that the column count asks for. When it is false that width is Infinity,
  // which no element reaches, so the connection section stays in the first half.
  const adaptive = useProvider(platformOnlyProvider)
  // Measured in script, so that the order of the sections in the DOM, and so the Tab order, fits the layout.
  const [columns, measured] = useColumns(adaptive ? widthForHalves : Infinity)
  // The two conditions on `columns` are opposites, so the connection section is rendered exactly
  // once. Any value other than 2, such as one from before the first measurement, puts it in the
  // first half, ahead of the notifications. When the count changes, the section is unmounted in
  // one half and mounted anew in the other, so state kept inside it would be lost.
  return (
    <Scaffold
      title={texts.simpleMe}
      extraActions={isSignedIn ? [<PlatformScanEntry key="scan" />] : []}
    >
      <SimplePageBody ref={measured} adaptive={adaptive}>
        <SimpleHalf>
          <PlatformAccountCard />
          {isSignedIn && <PlatformMembershipCard detailed />}
          {!isAgent && <InviteBanner />}
          <SimpleSection title={texts.account}>
            <ListItem.open
              leading={AppGlyphs.bag}
              title={texts.simpleStore}
              page={() => <SimpleStoreView />}
            />
            {!isAgent && <InviteEntry />}
            <DevicesEntry />
            {isSignedIn && <AgentEntry />}
          </SimpleSection>
          {columns !== 2 && <ConnectionSection />}
          <NotificationsSection />
        </SimpleHalf>
        <SimpleHalf>
          {columns === 2 && <ConnectionSection />}
          <GeneralSection />
          <PlatformSupportSection>
            <ListItem.open
              leading={AppGlyphs.notice}
              title={texts.platformAbout}
              page={() => <AboutView />}
            />
          </PlatformSupportSection>
          <PlatformLogoutButton />
        </SimpleHalf>
      </SimplePageBody>
    </Scaffold>
  )
}

/**
 * A feature that the plan doesn't allow gets a lock mark, but its row still receives its page. The
 * lock here is therefore only a sign, and the page has to deal with the missing permission itself.
 */
function ConnectionSection() {
  const texts = useAppLocalizations()
  const allowsRoutes = useProvider(domainRoutingAllowedProvider)
  const allowsChain = useProvider(socks5ChainAllowedProvider)
  return (
    <SimpleSection title={texts.simpleConnection}>
      <ListItem.open
        leading={AppGlyphs.fork}
        title={texts.domainRouting}
        trailing={!allowsRoutes && <LockMark size={16} />}
        page={() => <SimpleDomainRoutingPage />}
      />
      <ListItem.open
        leading={AppGlyphs.link}
        title={texts.socks5ChainTitle}
        trailing={!allowsChain && <LockMark size={16} />}
        page={() => <SimpleSocks5ChainPage />}
      />
      <ConfigToggleItem
        leading={AppGlyphs.bolt}
        title={texts.simpleAutoConnect}
        provider={appSettingProvider}
        flag="autoRun"
      />
    </SimpleSection>
  )
}

/** The option for the system's language. */
const systemLanguage = ''

/**
 * Each change spreads the current settings and replaces one field, so the other settings survive.
 * The language row needs a translation in both directions: a stored locale of null is shown as the
 * `systemLanguage` option, and choosing that option stores null again, while any other option is
 * stored as its locale name.
 */
function GeneralSection() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const locale = useProvider(appSettingProvider, (setting) => setting.locale)
  // Without the advanced features, the row gets both a lock and a tooltip that explains it. With
  // them, the message is undefined and the trailing mark is false, which React renders as nothing.
  const hasAdvancedFeatures = useProvider(advancedFeaturesProvider)
  const themeMode = useProvider(themeSettingProvider, (theme) => theme.themeMode)
  return (
    <SimpleSection title={texts.general}>
      <ListItem.options
        leading={AppGlyphs.globe}
        title={texts.language}
        options={[systemLanguage, ...supportedLocales]}
        value={locale ?? systemLanguage}
        optionLabel={(name) =>
          name === systemLanguage ? texts.defaultText : localeLabel(name, texts)
        }
        onChanged={(name) =>
          notifier(appSettingProvider).update((setting) => ({ ...setting, locale: name || null }))
        }
      />
      <ListItem.options
        leading={AppGlyphs.sun}
        title={texts.theme}
        options={ThemeMode.names}
        value={themeMode}
        optionLabel={(mode) => themeModeLabel(mode, texts)}
        onChanged={(themeMode) =>
          notifier(themeSettingProvider).update((theme) => ({ ...theme, themeMode }))
        }
      />
      <Tooltip message={hasAdvancedFeatures ? undefined : texts.advancedSettingsLocked}>
        <ListItem.open
          leading={AppGlyphs.sliders}
          title={texts.advancedSettings}
          trailing={!hasAdvancedFeatures && <LockMark size={16} />}
          page={() => <SimpleAdvancedSettingsPage />}
        />
      </Tooltip>
    </SimpleSection>
  )
}

/**
 * The import sits inside the function, so the page's module is requested only when the loader
 * runs. A static import of the same module here would load it together with the Me tab. These
 * constants may stand below the components because they are read only inside `page` callbacks,
 * after the module has been evaluated; using one at the top level further up would throw.
 */
const SimpleDomainRoutingPage = lazyPage(
  async () => (await import('../../options/domain-routing/page.tsx')).SimpleDomainRoutingPage,
)
const SimpleSocks5ChainPage = lazyPage(
  async () => (await import('../../options/exit-chain/page.tsx')).SimpleSocks5ChainPage,
)
const SimpleAdvancedSettingsPage = lazyPage(
  async () => (await import('../../options/advanced-page.tsx')).SimpleAdvancedSettingsPage,
)
/**
 * Takes the named export out of the module, as the loaders above do, so renaming `AboutView` in
 * its own file means changing it here too.
 */
const AboutView = lazyPage(async () => (await import('./about-view.tsx')).AboutView)
