import {
  type ReactNode,
  type RefCallback,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { useKeptFocus } from '../../kit/focus/use-kept-focus.ts'
import { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../kit/routes/navigator.tsx'
import { useKeyboardInsetHold } from '../../kit/shell/keyboard-inset-hold.ts'
import { PageActivityScope } from '../../kit/shell/page-activity.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appSettingProvider } from '../state/settings.ts'
import { type NavigationItem, navigationStateProvider } from '../state/view/navigation.ts'
import { sideWidthProvider, windowBlurProvider } from '../state/view/size.ts'
import { NavigationBars } from './navigation-bars.tsx'
import './home-page.css'

/** The app's main pages, and the way from one to another. */
export function HomePage() {
  const { navigationItems, viewMode, currentIndex } = useProvider(navigationStateProvider)
  const tabAnimation = useProvider(appSettingProvider, (setting) => setting.tabAnimation)
  const blur = useProvider(windowBlurProvider)
  const isMobile = viewMode === 'mobile'
  return (
    <div
      className="home-page"
      data-mobile={isMobile}
      data-blur={blur !== null}
      style={{ '--chrome-opacity': blur }}
    >
      <NavigationBars isMobile={isMobile} />
      <div
        ref={useSideWidth()}
        className="tabs insets"
        data-animation={isMobile ? tabAnimation : undefined}
      >
        {navigationItems.map((item, index) => (
          <Tab key={item.label} item={item} distance={index - currentIndex} isMobile={isMobile} />
        ))}
      </div>
    </div>
  )
}

/** Tells how much of the window the bar beside the pages takes. */
function useSideWidth() {
  const { notifier } = useContainer()
  return useCallback<RefCallback<HTMLElement>>(
    (pages) => {
      const tell = () => notifier(sideWidthProvider).set(innerWidth - pages!.clientWidth)
      const observer = new ResizeObserver(tell)
      observer.observe(pages!)
      return () => observer.disconnect()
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

/** Is made when it is first shown, and stays as the person left it. */
function Tab({ item, distance, isMobile }: TabProps) {
  const isShown = distance === 0
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  const tab = useRef<HTMLDivElement>(null)
  useKeyboardInsetHold(tab, isShown)
  useFocusWhenShown(tab, isShown)
  // Drawn anew only when something changes in it.
  const page = useMemo(() => wasShown && item.builder(), [wasShown, item])
  return (
    <PageActivityScope value={isShown}>
      <div ref={tab} className="tab" inert={!isShown} style={{ '--side': Math.sign(distance) }}>
        {isMobile ? page : <OwnPages>{page}</OwnPages>}
      </div>
    </PageActivityScope>
  )
}

/** Whoever is led here from another tab is where they were last. In the navigation, the focus stays. */
function useFocusWhenShown(tab: RefObject<HTMLElement | null>, isShown: boolean) {
  const kept = useKeptFocus(tab)
  const wasAway = useRef(false)
  useLayoutEffect(() => {
    wasAway.current ||= !isShown
    const isLost = document.activeElement?.matches('body, [inert], [inert] *')
    if (isShown && wasAway.current && isLost) kept.current?.restore()
  }, [kept, isShown])
}

/** In a wide window, what a tab opens stays in it. */
function OwnPages({ children }: { children: ReactNode }) {
  const [navigator] = useState(() => new BaseNavigator())
  return <Navigator navigator={navigator}>{children}</Navigator>
}
