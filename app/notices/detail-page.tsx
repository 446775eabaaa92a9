/*
 * Shows one notice in full, with a button for its action if that can be run. The notice is looked
 * up in the feed by its id, so the page follows each change there, and the button closes the page
 * before it runs the action.
 */
import { TextButton } from '../../kit/controls/button.tsx'
import { Card } from '../../kit/controls/card.tsx'
import { SelectionArea } from '../../kit/input/selectable-text.tsx'
import { useRoute } from '../../kit/routes/route-context.ts'
import { show } from '../common/date-time.ts'
import { SimplePage } from '../elements/pages/page.tsx'
import { SimpleBlock } from '../elements/pages/section.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { hasNotificationAction, runNotificationAction } from './action.ts'
import { platformNotificationsProvider } from './feed.ts'
import { fullText } from './item.ts'
import { NoticePicture } from './picture.tsx'
import './detail-page.css'

/** The full text of a notice, as long as the feed contains it. */
export function PlatformNotificationDetailPage({ itemId }: { itemId: string }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { route } = useRoute()
  const item = useProvider(platformNotificationsProvider, ({ items }) =>
    items.find(({ id }) => id === itemId),
  )
  // The notice can vanish while the page is open, for instance when a change of session clears the
  // feed.
  if (!item) {
    return (
      <SimplePage title={texts.platformNotificationDetail}>
        <p className="notice-gone">{texts.platformNotificationEmpty}</p>
      </SimplePage>
    )
  }
  // The page is closed first, so that what the action opens doesn't end up above a notice that is
  // already dealt with. `item` is the one from the render in which the button was pressed, so the
  // action still runs if the feed changes meanwhile.
  const act = async () => {
    await route.goBack()
    await runNotificationAction(container, item)
  }
  // Any source other than 'system' is titled as an announcement.
  const source =
    item.source === 'system'
      ? texts.platformNotificationSystem
      : texts.platformNotificationAnnouncement
  // The button needs a runnable action, not just a label. With `||`, an empty label also falls
  // back to the general text.
  return (
    <SimplePage adaptive title={texts.platformNotificationDetail}>
      <NoticePicture item={item} />
      <SimpleBlock title={source}>
        <Card passive radius={24} className="notice-details">
          <SelectionArea>
            <h3>{item.title}</h3>
            <time className="muted">{show(item.publishedAt)}</time>
            <p>{fullText(item)}</p>
          </SelectionArea>
        </Card>
      </SimpleBlock>
      {hasNotificationAction(item) && (
        <TextButton onClick={() => void act()}>
          {item.action.label || texts.platformNotificationViewDetails}
        </TextButton>
      )}
    </SimplePage>
  )
}
