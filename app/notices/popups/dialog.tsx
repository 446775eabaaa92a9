import { TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import type { Access } from '../../state/container/scope.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { hasNotificationAction, runNotificationAction } from '../action.ts'
import { platformNotificationsProvider } from '../feed.ts'
import { fullText, isRequired, type PlatformNotificationItem } from '../item.ts'
import { openNoticeDetails } from '../open.tsx'
import { NoticePicture } from '../picture.tsx'

/**
 * Shows a notice in a dialog, and settles when that is closed and the answer to a required one is stored. The person
 * needn't wait for that. If it fails, the notice returns at the next launch.
 */
export async function showPopup(
  { read, notifier }: Pick<Access, 'read' | 'notifier'>,
  item: PlatformNotificationItem,
): Promise<void> {
  const dialogs = read(dialogsProvider)
  const isAcknowledged = await dialogs.showCommonDialog<boolean>(
    (answer) => <PlatformNotificationPopupDialog itemId={item.id} onAnswer={answer} />,
    { dismissible: !isRequired(item) },
  )
  if (!isAcknowledged) return
  if (await notifier(platformNotificationsProvider).acknowledge(item)) return
  dialogs.showBanner(currentAppLocalizations.value.platformRequestFailed, { level: 'error' })
}

interface PopupDialogProps {
  itemId: string
  /** Gets whether the person has acknowledged the notice. */
  onAnswer: (isAcknowledged: boolean) => void
}

function PlatformNotificationPopupDialog({ itemId, onAnswer }: PopupDialogProps) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { route } = useRoute()
  const item = useProvider(platformNotificationsProvider, ({ items }) =>
    items.find(({ id }) => id === itemId),
  )
  const close = () => onAnswer(false)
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
          {isRequired(item) && (
            // Without `autoFocus`, so that a key press meant for the page below can't acknowledge the notice.
            <TextButton onClick={() => onAnswer(true)}>
              {texts.platformNotificationAcknowledge}
            </TextButton>
          )}
        </>
      }
    >
      <NoticePicture item={item} />
      {fullText(item)}
    </AlertDialog>
  )
}
