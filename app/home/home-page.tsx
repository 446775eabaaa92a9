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
import { NavigationBars } from './navigation-bars.tsx'
import './home-page.css'

/** The app's main pages, and the way from one to another. */
export function HomePage() {
  const items = useProvider(navigationItemsStateProvider)
  const { pageLabel, viewMode } = useProvider(navigationStateProvider)
  const wanted = useProvider(currentPageLabelProvider)
  // A tab that a narrower window has no room for stays until the person has closed what is open in it.
  const shown = useHasOpenPages(wanted) ? wanted : pageLabel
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

/** Tells how much of the window the bar beside the pages takes. */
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
  /** How many places it lies behind the one that is shown. */
  distance: number
  isMobile: boolean
}

/** Is made when it is first shown, and stays as the person left it, however wide the window gets. */
function Tab({ item, distance, isMobile }: TabProps) {
  const isShown = distance === 0
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  const tab = useRef<HTMLDivElement>(null)
  useKeyboardInsetHold(tab, isShown)
  useFocusWhenShown(tab, isShown, isMobile)
  const navigator = useProvider(tabNavigatorProvider(item.label))
  useEndWithSession(navigator, isShown)
  // Drawn anew only when something changes in it.
  const page = useMemo(() => wasShown && item.builder(), [wasShown, item])
  return (
    <PageActivityScope value={isShown}>
      <div ref={tab} className="tab" inert={!isShown} style={{ '--side': Math.sign(distance) }}>
        {wasShown && <Navigator navigator={navigator}>{page}</Navigator>}
      </div>
    </PageActivityScope>
  )
}

/** What was open when a session ended isn't for the next one. Whoever is looking at it may do so until they leave. */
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

/** Whoever is led here from another tab, or from a bar that has gone, is where they were last. In a bar, the focus stays. */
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
