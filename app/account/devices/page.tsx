/*
 * Shows the account's devices below a quota card, and lets the person remove one or open the scan
 * sign-in. The card and the section read the same devices state, so a load or a removal updates
 * both. A removal goes from a row's button through a confirmation to revoke(). Its success comes
 * back as a return value and becomes a notice, while its failure comes back through the state.
 */
import { useEffect, useState } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { LinearProgressIndicator } from '../../../kit/indicators/linear-progress-indicator.tsx'
import { ListGroup } from '../../../kit/lists/list-section.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleBlock } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { PlatformDevice } from '../../platform/operations/devices.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { openPlatformScanLogin } from '../scan/entry.tsx'
import { sessionProvider } from '../session/signed-in.ts'
import { platformDevicesProvider } from './devices.ts'
import { deviceName } from './labels.ts'
import { DeviceRow } from './row.tsx'
import './page.css'

/** The page that lists the account's devices, and signs others in and out. */
export function PlatformDevicesPage() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const isSignedIn = useProvider(sessionProvider) !== null
  // The list may have been loaded long before the page opens, so each mount asks again; a load
  // that is still running is shared. `void` keeps the promise from being returned to React, which
  // expects a cleanup function or nothing.
  useEffect(() => void notifier(platformDevicesProvider).refresh(), [notifier])
  return (
    <Scaffold title={texts.platformDevices}>
      <main className="devices-page" ref={keepFocusWithin}>
        {isSignedIn ? (
          <div>
            <DeviceQuotaCard />
            <DeviceSection />
          </div>
        ) : (
          <p>{texts.platformDevicesLoginRequired}</p>
        )}
      </main>
    </Scaffold>
  )
}

/**
 * Without a summary, the figure is a spinner during a load and a dash otherwise, as after a failed
 * first load. The bar needs a limit of at least 1, which rules out a division by zero; 2 of 4
 * devices fill it to 0.5.
 */
function DeviceQuotaCard() {
  const texts = useAppLocalizations()
  const { summary, loading } = useProvider(platformDevicesProvider)
  return (
    <Card passive className="quota" radius={24}>
      {summary?.unlimited ? (
        <>
          <strong>{texts.platformDeviceUnlimited}</strong>
          <p>{texts.platformDeviceUnlimitedHint}</p>
        </>
      ) : (
        // In some languages, the caption begins with the counter word of the number before it.
        <p>
          <strong>
            {summary ? (
              `${summary.used} / ${summary.limit}`
            ) : loading ? (
              <ActivityIndicator size={24} />
            ) : (
              '—'
            )}
          </strong>{' '}
          {texts.platformDeviceQuotaLabel}
        </p>
      )}
      {summary && !summary.unlimited && summary.limit >= 1 && (
        <LinearProgressIndicator
          label={texts.platformDeviceSignedIn}
          value={summary.used / summary.limit}
          height={6}
        />
      )}
    </Card>
  )
}

/**
 * Keeps the rows on screen whenever there is a summary. A failed load then only adds the message
 * that the refresh failed, whereas without a summary the error's own text is shown. For the same
 * reason the placeholders appear only during a load that has no earlier list to show.
 */
function DeviceSection() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { route } = useRoute()
  const { summary, loading, error, removingId, removalError } = useProvider(platformDevicesProvider)
  // Holds the news of a removal that went through. It is local to the section, so it is gone when
  // the page is opened again.
  const [notice, setNotice] = useState('')
  const refresh = () => void container.notifier(platformDevicesProvider).refresh()
  const remove = async (device: PlatformDevice) => {
    const agrees = await container
      .read(dialogsProvider)
      .showMessage(texts.platformDeviceRemoveMessage, {
        title: texts.platformDeviceRemoveTitle,
        confirmText: texts.platformDeviceRemove,
        destructive: true,
      })
    // The person may have left the page while the dialog was open. A page that is on its way out
    // must not sign a device out any more.
    if (!agrees || route.isLeaving) return
    const removal = await container.notifier(platformDevicesProvider).revoke(device.id)
    // "failed" sets no notice, because its reason already arrives as removalError. The name is
    // taken from the device passed in, as revoke() has removed it from the summary by now.
    if (removal === 'removed') setNotice(texts.platformDeviceRemoved(deviceName(device, texts)))
    if (removal === 'gone') setNotice(texts.platformDeviceGone)
  }
  return (
    <SimpleBlock title={texts.platformDeviceSignedIn} footnote={texts.platformDeviceOfflineNote}>
      {error && (
        <>
          <InlineMessage
            level="error"
            message={summary ? texts.platformDeviceRefreshFailed : error}
          />
          <SimpleActionButton
            label={texts.retry}
            busy={loading}
            onPressed={loading ? undefined : refresh}
          />
        </>
      )}
      {removalError && <InlineMessage answers level="error" message={removalError} />}
      <ListGroup>
        <ListItem.next
          leading={<GlyphIcon glyph={AppGlyphs.qrCode} size={28} />}
          title={texts.platformLoginQrTab}
          subtitle={texts.platformScanDeviceDescription}
          onTap={() => void openPlatformScanLogin(container, route.navigator)}
        />
        {loading && !summary && <DeviceSkeleton />}
        {summary?.devices.map((device) => (
          <DeviceRow
            key={`${device.id}`}
            device={device}
            removingId={removingId}
            onRemove={() => void remove(device)}
          />
        ))}
      </ListGroup>
      {summary?.devices.length === 1 && (
        <InlineMessage level="info" message={texts.platformDeviceOnlyCurrent} />
      )}
      {notice && <InlineMessage answers level="info" message={notice} />}
    </SimpleBlock>
  )
}

/**
 * The three bars are empty, so the image role and the label give them one name for screen readers,
 * and `announced` has that label spoken when they appear.
 */
function DeviceSkeleton() {
  return (
    <div
      ref={announced}
      className="skeleton"
      role="img"
      aria-label={useAppLocalizations().platformDeviceLoading}
    >
      <div />
      <div />
      <div />
    </div>
  )
}
