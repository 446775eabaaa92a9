import {
  type RefCallback,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { followSizes } from '../../kit/common/follow-sizes.ts'
import { useKeptFocus } from '../../kit/focus/use-kept-focus.ts'
import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../kit/routes/navigator.tsx'
import type { Route } from '../../kit/routes/route.ts'
import { useKeyboardInsetHold } from '../../kit/shell/keyboard-inset-hold.ts'
import { PageActivityScope } from '../../kit/shell/page-activity.ts'
import { sessionProvider } from '../account/session/signed-in.ts'
import { tabNavigatorProvider } from '../elements/pages/tab-navigator.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appSettingProvider } from '../state/settings.ts'
import {
  currentPageLabelProvider,
  type NavigationItem,
  navigationItemsStateProvider,
  navigationStateProvider,
  type PageLabel,
} from '../state/view/navigation.ts'
import { sideWidthProvider, windowBlurProvider } from '../state/view/size.ts'
import { pageLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { NavigationBars } from './navigation-bars.tsx'
import './home-page.css'

/** The app's main pages as tabs, with the navigation bars. */
export function HomePage() {
  const items = useProvider(navigationItemsStateProvider)
  const { pageLabel: current, viewMode } = useProvider(navigationStateProvider)
  const wanted = useProvider(currentPageLabelProvider)
  // After a resize to the narrow layout, a tab that doesn't exist there stays until its open pages are closed.
  const shown = useHasOpenPages(wanted) ? wanted : current
  const shownIndex = items.findIndex(({ label }) => label === shown)
  const tabAnimation = useProvider(appSettingProvider, (setting) => setting.tabAnimation)
  const blur = useProvider(windowBlurProvider)
  const isMobile = viewMode === 'mobile'
  const isCovered = useHasOpenPages(shown)
  const bar = isMobile ? (isCovered ? 'none' : 'below') : 'beside'
  return (
    <div
      className="home-page"
      data-bar={bar}
      data-blur={blur !== null}
      style={{ '--chrome-opacity': blur }}
    >
      <NavigationBars place={bar} />
      <div
        ref={useSideWidth()}
        className="tabs insets"
        data-animation={isMobile ? tabAnimation : undefined}
      >
        {items.map((item, index) => (
          <Tab key={item.label} item={item} distance={index - shownIndex} isMobile={isMobile} />
        ))}
      </div>
    </div>
  )
}

function useHasOpenPages(label: PageLabel): boolean {
  const navigator = useProvider(tabNavigatorProvider(label))
  return useSyncExternalStore(navigator.follow, () => navigator.top !== navigator.first)
}

/** Returns a ref for the tabs, which keeps `sideWidthProvider` at the sidebar's width. */
function useSideWidth() {
  const { notifier } = useContainer()
  return useCallback<RefCallback<HTMLElement>>(
    (pages) => {
      const tell = () => notifier(sideWidthProvider).set(innerWidth - pages!.clientWidth)
      return followSizes([pages!], tell)
    },
    [notifier],
  )
}

interface TabProps {
  item: NavigationItem
  /** The tab's position relative to the selected one. */
  distance: number
  isMobile: boolean
}

/** A tab, which is rendered when it is first selected, and then keeps its state. */
function Tab({ item, distance, isMobile }: TabProps) {
  const texts = useAppLocalizations()
  const isShown = distance === 0
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  const tab = useRef<HTMLDivElement>(null)
  useKeyboardInsetHold(tab, isShown)
  useFocusWhenShown(tab, isShown, isMobile)
  const navigator = useProvider(tabNavigatorProvider(item.label))
  useEndWithSession(navigator, isShown)
  useTopForEachSession(tab)
  // Memoized, so that switching tabs doesn't render the page again.
  const page = useMemo(() => wasShown && item.builder(), [wasShown, item])
  return (
    <PageActivityScope value={isShown}>
      <div
        ref={tab}
        className="tab"
        role="group"
        aria-label={pageLabel(item.label, texts)}
        inert={!isShown}
        style={{ '--side': Math.sign(distance) }}
      >
        {wasShown && <Navigator navigator={navigator}>{page}</Navigator>}
      </div>
    </PageActivityScope>
  )
}

/** Closes the pages that were open in the tab when the session ended, but only once the tab is hidden. */
function useEndWithSession(navigator: BaseNavigator, isShown: boolean) {
  const session = useProvider(sessionProvider)
  const open = useRef<readonly Route[]>([])
  useEffect(() => {
    if (session === null) return
    return () => {
      open.current = navigator.routes
    }
  }, [navigator, session])
  useEffect(() => {
    if (!isShown) for (const route of open.current) route.close(null)
  }, [session, isShown])
}

/** Whoever signs in or out begins at the top of the tab. */
function useTopForEachSession(tab: RefObject<HTMLElement | null>) {
  const session = useProvider(sessionProvider)
  useLayoutEffect(() => {
    const page = tab.current!
    // Only when the session ends or begins: the first picture doesn't wait for it.
    return () => {
      for (const element of page.querySelectorAll('*')) element.scrollTop = 0
    }
  }, [tab, session])
}

/** Restores the tab's last focus when it appears, unless a visible element has the focus, such as a navigation bar. */
function useFocusWhenShown(
  tab: RefObject<HTMLElement | null>,
  isShown: boolean,
  isMobile: boolean,
) {
  const kept = useKeptFocus(tab)
  const [wasMobile] = useState(isMobile)
  const hasChanged = useRef(false)
  useLayoutEffect(() => {
    hasChanged.current ||= !isShown || isMobile !== wasMobile
    const isLost = document.activeElement?.matches('body, [inert], [inert] *')
    if (isShown && hasChanged.current && isLost) kept.current?.restore()
  }, [kept, isShown, isMobile, wasMobile])
}
