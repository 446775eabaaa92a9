/*
 * Builds the About page from a hero, the official channels and the support section. The hero's
 * button runs the update check under the key `checkUpdate`, and the page reads the loading state
 * of that same key and passes it down, so the page's loading indication and the button agree. The
 * channels load on their own through a provider, and their section handles failure, loading and an
 * empty list separately.
 */
import { useEffect, useRef } from 'react'
import { TonalButton } from '../../../kit/controls/tonal-button.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { BrandLogo } from '../../elements/icons/brand-logo.tsx'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { SimplePage } from '../../elements/pages/page.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { SimpleIcon } from '../../elements/rows/row-icon.tsx'
import { platformAboutChannelsProvider } from '../../platform/operations/about-channels.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { packageInfoProvider } from '../../state/machine/package-info.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { loadingProvider } from '../../state/view/loading.ts'
import { PlatformSupportSection } from '../../support/section.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { checkForUpdate } from '../../updates/check-for-update.ts'
import { commonActionProvider } from '../../updates/common-action.tsx'
import './about-view.css'

/** The About page, with the version, the update check and the service's official channels. */
export function AboutView() {
  const texts = useAppLocalizations()
  // The key must stay the same as the one that `check` gives to `loadingRun`; otherwise the button
  // would stay clickable during a check.
  const isChecking = useProvider(loadingProvider('checkUpdate'))
  return (
    <SimplePage title={texts.about} isLoading={isChecking}>
      <Hero isChecking={isChecking} />
      <OfficialChannels />
      <PlatformSupportSection />
    </SimplePage>
  )
}

function Hero({ isChecking }: { isChecking: boolean }) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const { version, buildNumber } = useProvider(packageInfoProvider)
  // The fifth quick tap turns the developer mode on and confirms it with a banner. Nothing here
  // turns it off again: five more taps set the same value and show the banner once more.
  const countTap = useTaps(5, () => {
    notifier(appSettingProvider).update((setting) => ({ ...setting, developerMode: true }))
    read(dialogsProvider).showBanner(texts.developerModeEnableTip, { level: 'success' })
  })
  // The release is wrapped in an object so that a check that ends without a release still gives a
  // truthy result. An empty `result` therefore means that the run itself gave nothing, and only
  // then is the handling of the result skipped.
  const check = async () => {
    const result = await notifier(taskRunnerProvider).loadingRun(
      async () => ({ release: await checkForUpdate(read) }),
      'checkUpdate',
      { title: texts.checkUpdate },
    )
    if (!result) return
    await notifier(commonActionProvider).checkUpdateResultHandle(result.release, { isUser: true })
  }
  return (
    <div className="about-hero">
      {/* Five taps on the logo enable the developer mode. This is hidden, and so not accessible by keyboard. */}
      <div className="mark" onClick={countTap}>
        <BrandLogo size={68} />
      </div>
      <h2>{texts.brandName}</h2>
      <span className="version">v{version}</span>
      <p className="muted">{texts.aboutBuildVersion(buildNumber)}</p>
      <TonalButton
        size="bar"
        icon={<GlyphIcon glyph={AppGlyphs.refresh} />}
        // Not `disabled`, so that the focus can return here when the result's dialog closes.
        aria-disabled={isChecking}
        data-disabled={isChecking || undefined}
        onClick={isChecking ? undefined : () => void check()}
      >
        {texts.checkUpdate}
      </TonalButton>
    </div>
  )
}

/** Calls `run` after a number of taps with less than a second between them. */
function useTaps(needed: number, run: () => void): () => void {
  // The count and the timer are refs because the returned function is a new one on each render;
  // they let a series of taps go on across renders, and counting causes no render itself.
  const taps = useRef(0)
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Clears a pending timer when the component unmounts.
  useEffect(() => () => clearTimeout(pause.current), [])
  const forget = () => {
    taps.current = 0
  }
  // With `needed` at 5, taps one to four each restart the one-second timer, and the fifth runs the
  // action. If a second passes after the third tap, the count falls to 0 and the next tap counts
  // as the first.
  return () => {
    clearTimeout(pause.current)
    taps.current++
    if (taps.current < needed) {
      pause.current = setTimeout(forget, 1000)
    } else {
      // The count is reset before `run`, so that the next tap starts a new series even if `run`
      // throws.
      forget()
      run()
    }
  }
}

function OfficialChannels() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { status, value: channels } = useProvider(platformAboutChannelsProvider)
  // This comes before the check for a value, since a failed load without channels would otherwise
  // show the loading text forever and offer no retry.
  if (status === 'failed') {
    const retry = () => container.notifier(platformAboutChannelsProvider).reload()
    return (
      <SimpleSection title={texts.aboutOfficialChannels}>
        <ListItem
          title={texts.aboutChannelsLoadFailed}
          trailing={
            <TonalButton size="section" onClick={retry}>
              {texts.retry}
            </TonalButton>
          }
        />
      </SimpleSection>
    )
  }
  // No value and no failure means that the channels are still loading.
  if (!channels) return <p ref={announced}>{texts.loading}</p>
  // An empty list is a valid answer, and drops the whole section instead of leaving a title with
  // nothing below it.
  if (channels.length === 0) return null
  return (
    <SimpleSection title={texts.aboutOfficialChannels}>
      {channels.map(({ id, title, url, description, icon }) => (
        <ListItem
          key={id}
          leading={<SimpleIcon glyph={channelGlyphs.get(icon) ?? AppGlyphs.link} />}
          title={title}
          subtitle={description}
          trailing={<GlyphIcon glyph={AppGlyphs.outside} size={18} />}
          onTap={() => void container.read(dialogsProvider).openOutside(url)}
        />
      ))}
    </SimpleSection>
  )
}

/**
 * Maps the icon names that come with the channels to glyphs. A name that isn't listed gets the
 * link glyph, so a new kind of channel still has a row with an icon.
 */
const channelGlyphs = new Map<string, Glyph>([
  ['globe', AppGlyphs.globe],
  ['x', AppGlyphs.x],
  ['telegram', AppGlyphs.paperPlane],
  ['mail', AppGlyphs.mail],
  ['docs', AppGlyphs.text],
])
