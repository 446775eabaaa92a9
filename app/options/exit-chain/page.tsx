/*
 * Shows an account's SOCKS5 chain setting and lets the person switch it on or off or edit its
 * endpoint. KeptSetting reads the setting and passes it down, so Chain works with a loaded config.
 * The switch calls turn and the endpoint row calls edit; both lead to save, which first keeps the
 * setting for the account and then brings a running app in line with it. The isSaving state holds
 * off further changes while a save is under way.
 */
import { useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { Tooltip } from '../../../kit/controls/tooltip.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { accountEmailProvider } from '../../account/session/signed-in.ts'
import { hostAndPort } from '../../common/addresses/host-and-port.ts'
import { logFailure } from '../../common/log/log.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { issue, type Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimplePage } from '../../elements/pages/page.tsx'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { SimpleBlock, SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { initProvider } from '../../state/global-state.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { KeptSetting } from '../kept-setting.tsx'
import { LockedCard } from '../locked-card.tsx'
import { socks5ChainAllowedProvider, socks5ChainProvider } from './chain.ts'
import { Socks5ChainForm } from './form.tsx'
import { Socks5ChainHelpPage } from './help-page.tsx'
import './page.css'

/** The page for the exit proxy. */
export function SimpleSocks5ChainPage() {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const openHelp = () => void navigator.push(() => <Socks5ChainHelpPage />)
  return (
    <SimplePage
      title={texts.socks5ChainTitle}
      extraActions={[
        <Tooltip key="help" message={texts.socks5ChainHelpButton}>
          <TextButton
            className="chain-help-button"
            icon={<GlyphIcon glyph={AppGlyphs.notice} size={18} />}
            onClick={openHelp}
          >
            {texts.socks5ChainHelpButton}
          </TextButton>
        </Tooltip>,
      ]}
    >
      <KeptSetting provider={socks5ChainProvider} failure={texts.socks5ChainLoadFailed}>
        {(config) => <Chain config={config} />}
      </KeptSetting>
    </SimplePage>
  )
}

/**
 * A plan without the feature hides the endpoint row but keeps the switch as long as the chain is
 * enabled. That way the setting can still be turned off after the plan has changed; once it is
 * off, only the footnote remains.
 */
function Chain({ config }: { config: Socks5ChainConfig }) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const isAllowed = useProvider(socks5ChainAllowedProvider)
  // Kept from the first render: another person may be signed in when this is saved.
  const email = useProvider(accountEmailProvider)
  const [isSaving, setIsSaving] = useState(false)

  const save = async (changed: Socks5ChainConfig) => {
    // A change made during a save is dropped, not queued. Without an email there is no account to
    // save for, so nothing happens either.
    if (email === null || isSaving) return
    setIsSaving(true)
    try {
      // This has to succeed before the profile is touched: if it throws, neither the profile nor
      // the connections are changed. When a later step fails, the same banner appears, but nothing
      // here takes the saved setting back.
      await notifier(socks5ChainProvider).save(email, changed)
      // During the launch, the launch itself applies the setting.
      if (read(initProvider)) {
        const isApplied = await notifier(setupActionProvider).applyProfile({ silence: true })
        // The connections are closed whether or not the profile was applied, because the result is
        // checked only after this.
        await read(coreHandlerProvider).closeConnections()
        // applyProfile tells of a failure by its result, so it is turned into an error here to
        // reach the same log entry and banner as the other failures.
        if (!isApplied) throw new Error('The profile could not be applied')
      }
    } catch (error) {
      logFailure('Changing the SOCKS5 chain failed', error)
      read(dialogsProvider).showBanner(texts.socks5ChainSaveFailed, { level: 'error' })
    } finally {
      // Runs after a failure too; otherwise the switch and the form would stay without effect
      // until the page is opened again.
      setIsSaving(false)
    }
  }
  const edit = async () => {
    if (isSaving) return
    const changed = await showFormSheet<Socks5ChainConfig>(read(rootNavigatorProvider), (close) => (
      <Socks5ChainForm config={config} email={email} onDone={close} />
    ))
    // A sheet that is closed without a result leaves the setting as it was.
    if (changed) await save(changed)
  }
  // Turning on a config in which issue finds a problem opens the form, and what gets saved is then
  // whatever the form returns. Turning off is saved directly, even if the config has a problem.
  const turn = (enabled: boolean) =>
    enabled && issue(config) !== null ? edit() : save({ ...config, enabled })
  return (
    <>
      <p className="muted">{texts.socks5ChainDescription}</p>
      {!isAllowed && (
        <LockedCard>
          <p>{texts.socks5ChainLocked}</p>
        </LockedCard>
      )}
      {isAllowed || config.enabled ? (
        <SimpleSection footnote={texts.socks5ChainSupplyHint}>
          <ListItem.toggle
            leading={AppGlyphs.shield}
            title={texts.socks5ChainEnable}
            value={config.enabled}
            onChanged={(enabled) => void turn(enabled)}
          />
          {isAllowed && (
            <ListItem.next
              leading={AppGlyphs.link}
              title={texts.socks5ChainEndpoint}
              subtitle={
                config.host ? hostAndPort(config.host, config.port) : texts.socks5ChainNotConfigured
              }
              onTap={() => void edit()}
            />
          )}
        </SimpleSection>
      ) : (
        <SimpleBlock footnote={texts.socks5ChainSupplyHint} />
      )}
      {config.enabled && !isAllowed && (
        <InlineMessage level="error" message={texts.socks5ChainBlocked} />
      )}
      <p>{isSaving && texts.loading}</p>
    </>
  )
}
