/*
 * Builds the page from the routing choice, which is open to everyone, and a section of network
 * settings that follows the plan. One flag, `advancedFeaturesProvider`, decides whether the rows
 * can be operated or are shown locked below a card with the reason. The rows write to the settings
 * providers named in them. Once the proxy is shared with the local network, another row shows the
 * address for it, derived from the machine's address and the configured port.
 */
import { IconButton } from '../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { useRoute } from '../../kit/routes/route-context.ts'
import { advancedFeaturesProvider } from '../account/plan/active-plan.ts'
import { simpleAccountProvider, summary } from '../account/plan/presentation.ts'
import { hostAndPort } from '../common/addresses/host-and-port.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import { SimplePage } from '../elements/pages/page.tsx'
import { SimpleBlock, SimpleSection } from '../elements/pages/section.tsx'
import {
  ConfigToggleItem,
  type ConfigToggleItemWords,
} from '../elements/rows/config-toggle-item.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import { LockMark } from '../elements/rows/lock-mark.tsx'
import { copyText } from '../elements/sharing.ts'
import { derive } from '../state/container/provide.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { localIpProvider } from '../state/machine/facts.ts'
import {
  networkSettingProvider,
  patchClashConfigProvider,
  vpnSettingProvider,
} from '../state/settings.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { LockedCard } from './locked-card.tsx'
import { ModeChoice } from './mode-choice.tsx'

/** The page for the routing mode and the advanced network settings, some of which depend on the plan. */
export function SimpleAdvancedSettingsPage() {
  const texts = useAppLocalizations()
  const isIncluded = useProvider(advancedFeaturesProvider)
  // The routing choice doesn't get `isIncluded`, so it works under any plan.
  return (
    <SimplePage title={texts.advancedSettings}>
      {!isIncluded && <UpgradeCard />}
      <SimpleBlock title={texts.simpleRouting}>
        <ModeChoice />
      </SimpleBlock>
      <NetworkSection isIncluded={isIncluded} />
    </SimplePage>
  )
}

/**
 * Explains why settings are locked. With a known plan, it asks for an upgrade; without one, it
 * tells a guest to sign in and others the state of their account.
 */
function UpgradeCard() {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  // Until the plan is known, nothing is shown as locked.
  const isKnown = account.state.subscription !== null
  // Used only while there is no subscription in the state. A signed-in person can get here too,
  // for example while the plan still loads or has failed to, and `summary` words that.
  const unknown =
    account.status === 'guest' ? texts.advancedSettingsLoginRequired : summary(account, texts)
  return (
    <LockedCard>
      <h2>{isKnown ? texts.advancedSettingsProfessionalRequired : unknown}</h2>
      <p className="muted">
        {isKnown ? texts.advancedSettingsUpgradeHint : texts.advancedSettingsDescription}
      </p>
    </LockedCard>
  )
}

/**
 * Shows the same rows with and without the plan's permission, so that a person sees what an
 * upgrade would bring. The address row is the exception: it needs both the permission and
 * `allowLan`, as the setting may still be on from an earlier plan.
 */
function NetworkSection({ isIncluded }: { isIncluded: boolean }) {
  const texts = useAppLocalizations()
  const allowLan = useProvider(patchClashConfigProvider, (config) => config.allowLan)
  // Both components take the same props, so each row is written once. The type annotation keeps
  // `provider` and `flag` checked against each other although `LockedRow` ignores them.
  const Row: typeof ConfigToggleItem = isIncluded ? ConfigToggleItem : LockedRow
  // Shared by the open and the locked form of the row, which differ in more than their component:
  // only the open one has a page.
  const apps = {
    leading: AppGlyphs.appList,
    title: texts.appAccessControl,
    subtitle: texts.advancedSettingsAppRoutingDesc,
  }
  return (
    <SimpleSection title={texts.advancedSettingsApplicationsAndNetwork}>
      {isIncluded ? (
        <ListItem.open {...apps} page={() => <AccessView />} />
      ) : (
        <LockedRow {...apps} />
      )}
      <Row
        leading={AppGlyphs.shield}
        title="IPv6"
        subtitle={texts.ipv6Desc}
        provider={vpnSettingProvider}
        flag="ipv6"
      />
      <Row
        leading={AppGlyphs.fork}
        title={texts.bypassPrivateRoute}
        subtitle={texts.advancedSettingsBypassPrivateDesc}
        provider={networkSettingProvider}
        flag="bypassPrivateRoute"
      />
      <Row
        leading={AppGlyphs.signal}
        title={texts.allowLan}
        subtitle={texts.advancedSettingsAllowLanDesc}
        provider={patchClashConfigProvider}
        flag="allowLan"
      />
      {isIncluded && allowLan && <LanAddressRow />}
    </SimpleSection>
  )
}

/**
 * The page for the apps is imported on demand, so its code isn't part of this module's.
 */
const AccessView = lazyPage(async () => (await import('./app-access/page.tsx')).AccessView)

/**
 * Takes only the words of a toggle row. It reads no setting and has no handler, so a locked row
 * neither tells whether its setting is on nor changes it.
 */
function LockedRow({ leading, title, subtitle }: ConfigToggleItemWords) {
  return <ListItem leading={leading} title={title} subtitle={subtitle} trailing={<LockMark />} />
}

/** The proxy's address for other devices in the local network; null without a network. */
const lanAddressProvider = derive(({ watch }) => {
  const address = watch(localIpProvider)
  const { mixedPort } = watch(patchClashConfigProvider)
  // Without this test, a missing address would be joined with the port and look like something to
  // copy.
  return address ? hostAndPort(address, mixedPort) : null
})

function LanAddressRow() {
  const texts = useAppLocalizations()
  const container = useContainer()
  // The route tells the copying whether the page is being left, in which case its outcome is no
  // longer wanted here.
  const { route } = useRoute()
  const address = useProvider(lanAddressProvider)
  // The button is disabled without an address, which is why the click handler may use `address!`.
  return (
    <ListItem
      leading={AppGlyphs.link}
      title={texts.intranetIP}
      subtitle={address ?? texts.noNetwork}
      trailing={
        <IconButton
          tooltip={texts.copy}
          disabled={!address}
          onClick={() => void copyText(container, address!, { isWanted: () => !route.isLeaving })}
        >
          <GlyphIcon glyph={Glyphs.copy} size={18} />
        </IconButton>
      }
    />
  )
}
