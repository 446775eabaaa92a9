/*
 * Lists the notices of the feed, and fetches them anew when the page opens. The page holds no copy
 * of them: it renders the provider's state, and its buttons and rows call the notifier, whose
 * changes come back through that state. If the page was opened for a certain notice, that one is
 * looked up after the fetch and opened on top, unless the person has moved on by then.
 */
import { memo, useCallback, useEffect } from 'react'
import { TextButton } from '../../kit/controls/button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { LumiraList } from '../../kit/lists/lumira-list.tsx'
import { useNavigator, useRoute } from '../../kit/routes/route-context.ts'
import { useIsMobileView } from '../../kit/shell/view-scope.ts'
import { show } from '../common/date-time.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { SimplePage } from '../elements/pages/page.tsx'
import { SimpleSection } from '../elements/pages/section.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import { SimpleIcon } from '../elements/rows/row-icon.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformNotificationsProvider } from './feed.ts'
import { isRequired, type PlatformNotificationItem } from './item.ts'
import { readNotice } from './open.tsx'
import './centre-page.css'

/** The list of all notices. If `itemId` is given, that notice opens after the list was refreshed. */
export function PlatformNotificationsPage({ itemId }: { itemId?: string }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { items, unreadCount, loading, error } = useProvider(platformNotificationsProvider)
  const feed = () => container.notifier(platformNotificationsProvider)
  // Both callbacks change only with `items`, so the list gets new ones when there is something new
  // to build. The index is below `itemCount`, hence the `!`.
  const itemBuilder = useCallback((at: number) => <NoticeRow item={items[at]!} />, [items])
  // Keys by id let a row keep its identity when newer notices move it to another index.
  const itemKey = useCallback((at: number) => items[at]!.id, [items])
  useRefresh(itemId)
  const label = texts.platformNotificationMarkAllRead
  const markAll = () => void feed().markAllRead()
  // On a phone, a text button would leave no room for the title.
  const action = useIsMobileView()
    ? { actions: [{ glyph: Glyphs.check, tooltip: label, onPressed: markAll }] }
    : {
        extraActions: [
          <TextButton key="all" onClick={markAll}>
            {label}
          </TextButton>,
        ],
      }
  // Notices that are already there stay visible during a fetch and after a failed one; the loading
  // state and the error row appear only while the list is empty. Tapping the error row fetches
  // again. Its subtitle is left out if it would repeat the title. With nothing unread, `false` is
  // spread, which adds no action.
  return (
    <SimplePage
      adaptive
      title={texts.platformNotificationCenter}
      isLoading={loading && items.length === 0}
      {...(unreadCount > 0 && action)}
    >
      <div className="notice-centre">
        <SimpleSection>
          {items.length > 0 ? (
            <LumiraList itemCount={items.length} itemBuilder={itemBuilder} itemKey={itemKey} />
          ) : error ? (
            <ListItem
              leading={<SimpleIcon glyph={AppGlyphs.clock} />}
              title={texts.platformRequestFailed}
              subtitle={error !== texts.platformRequestFailed && error}
              onTap={() => void feed().refresh()}
            />
          ) : (
            <ListItem
              leading={<SimpleIcon glyph={AppGlyphs.bell} />}
              title={texts.platformNotificationEmpty}
            />
          )}
        </SimpleSection>
      </div>
    </SimplePage>
  )
}

/**
 * Refreshes the feed when the page opens, with or without an `itemId`, and again if the id
 * changes.
 */
function useRefresh(itemId: string | undefined): void {
  const container = useContainer()
  const { route } = useRoute()
  useEffect(() => {
    // Belongs to this run of the effect alone, so a fetch that ends after the cleanup opens
    // nothing, even if a later run is active.
    let isShown = true
    const refresh = async () => {
      // This also resolves after a failed fetch, in which case the notice is looked up in the list
      // that was kept.
      await container.notifier(platformNotificationsProvider).refresh()
      // If another page was opened on top during the fetch, the notice must not cover it.
      if (!isShown || route.navigator.top !== route) return
      // Read from the container after the fetch, because the `items` of the render that started
      // the effect would be outdated. Without an `itemId` no notice matches, since every id is a
      // string.
      const item = container
        .read(platformNotificationsProvider)
        .items.find(({ id }) => id === itemId)
      if (item) readNotice(container, route.navigator, item.id)
    }
    void refresh()
    return () => {
      isShown = false
    }
  }, [container, route, itemId])
}

/**
 * Marking a notice replaces only that item and keeps the other objects of the list, so thanks to
 * `memo` a mark doesn't make the other rows render again.
 */
const NoticeRow = memo(function NoticeRow({ item }: { item: PlatformNotificationItem }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  const glyph = item.source === 'system' ? AppGlyphs.clock : AppGlyphs.bell
  return (
    <ListItem
      leading={<SimpleIcon glyph={glyph} accent={!item.read} />}
      title={
        <span className="headline" data-unread={!item.read}>
          <span className="two-lines">{item.title}</span>
          {isRequired(item) && (
            <span className="important">{texts.platformNotificationImportant}</span>
          )}
        </span>
      }
      subtitle={
        <span className="about">
          {!item.read && (
            // Only screen readers need it: others see the title in bold, behind a dot.
            <span className="unread" role="img" aria-label={texts.platformNotificationUnread} />
          )}
          <span className="two-lines">{item.summary}</span>
          <time>{show(item.publishedAt)}</time>
        </span>
      }
      trailing={<GlyphIcon glyph={Glyphs.chevron} size={16} />}
      onTap={() => readNotice(container, navigator, item.id)}
    />
  )
})
