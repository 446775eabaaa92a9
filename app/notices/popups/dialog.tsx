import { useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import type { Access } from '../../state/container/scope.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { hasNotificationAction, runNotificationAction } from '../action.ts'
import { platformNotificationsProvider } from '../feed.ts'
import { fullText, isRequired, type PlatformNotificationItem } from '../item.ts'
import { openNoticeDetails } from '../open.tsx'
import { NoticePicture } from '../picture.tsx'

/** Shows a notice in a dialog, and settles when that is closed. */
export const showPopup = (read: Access['read'], item: PlatformNotificationItem) =>
  read(dialogsProvider).showCommonDialog(
    () => <PlatformNotificationPopupDialog itemId={item.id} />,
    {
      dismissible: !isRequired(item),
    },
  )

function PlatformNotificationPopupDialog({ itemId }: { itemId: string }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { route } = useRoute()
  const item = useProvider(platformNotificationsProvider, ({ items }) =>
    items.find(({ id }) => id === itemId),
  )
  const close = () => route.close(null)
  const closeButton = (
    <TextButton autoFocus onClick={close}>
      {texts.close}
    </TextButton>
  )
  if (!item) return <AlertDialog title={texts.platformNotificationCenter} actions={closeButton} />

  /** Closes the dialog before opening something else. A required notice stays open below. */
  const leadTo = (open: () => unknown) => () => {
    if (!isRequired(item)) close()
    open()
  }
  return (
    <AlertDialog
      title={item.title}
      actions={
        <>
          {!isRequired(item) && closeButton}
          {(item.contentText || item.imageUrl) && (
            <TextButton onClick={leadTo(() => openNoticeDetails(route.navigator, itemId))}>
              {texts.platformNotificationViewDetails}
            </TextButton>
          )}
          {hasNotificationAction(item) && (
            <TextButton onClick={leadTo(() => runNotificationAction(container, item))}>
              {item.action.label || texts.platformNotificationViewDetails}
            </TextButton>
          )}
          {isRequired(item) && <AcknowledgeButton item={item} onDone={close} />}
        </>
      }
    >
      <NoticePicture item={item} />
      {fullText(item)}
    </AlertDialog>
  )
}

function AcknowledgeButton({
  item,
  onDone,
}: {
  item: PlatformNotificationItem
  onDone: () => void
}) {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const [isBusy, setBusy] = useState(false)
  const acknowledge = async () => {
    setBusy(true)
    if (await notifier(platformNotificationsProvider).acknowledge(item)) return onDone()
    setBusy(false)
    read(dialogsProvider).showBanner(texts.platformRequestFailed, { level: 'error' })
  }
  // Without `autoFocus`, so that a key press meant for the page below can't acknowledge the notice.
  return (
    <TextButton disabled={isBusy} onClick={() => void acknowledge()}>
      {texts.platformNotificationAcknowledge}
    </TextButton>
  )
}
