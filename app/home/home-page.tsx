import {
  type CSSProperties,
  type ReactNode,
  type RefCallback,
  useCallback,
  useMemo,
  useRef,
  useState,
} from 'react'
import { AnimatedGlyph } from '../../kit/glyphs/animated-glyph.tsx'
import { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../kit/routes/navigator.tsx'
import { useKeyboardInsetHold } from '../../kit/shell/keyboard-inset-hold.ts'
import { NavigationBar } from '../../kit/shell/navigation-bar.tsx'
import { NavigationDock } from '../../kit/shell/navigation-dock.tsx'
import { NavigationSidebar } from '../../kit/shell/navigation-sidebar.tsx'
import { PageActivityScope } from '../../kit/shell/page-activity.ts'
import { BrandLogo } from '../elements/icons/brand-logo.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import {
  currentPageLabelProvider,
  type NavigationItem,
  navigationStateProvider,
} from '../state/navigation.ts'
import { appSettingProvider } from '../state/settings.ts'
import { sideWidthProvider } from '../state/view.ts'
import { pageLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import './home-page.css'

/** The app's main pages, and the way from one to another. */
export function HomePage() {
  const { navigationItems, viewMode, currentIndex } = useProvider(navigationStateProvider)
  const tabAnimation = useProvider(appSettingProvider, (setting) => setting.tabAnimation)
  const isMobile = viewMode === 'mobile'
  return (
    <div className="home-page" data-mobile={isMobile}>
      {/* A single page needs no way to others. */}
      {navigationItems.length > 1 && <Navigation />}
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

/** A bar at the side of a wide window; on a phone one below the page, or floating over its end. */
function Navigation() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { navigationItems, viewMode, currentIndex } = useProvider(navigationStateProvider)
  const { floatingNavigationBar, sidebarExpanded } = useProvider(appSettingProvider)
  const isDock = viewMode === 'mobile' && floatingNavigationBar
  const shared = {
    destinations: navigationItems.map(({ glyph, label }, index) => ({
      icon:
        label === 'simpleMe' ? (
          <BrandLogo size={24} />
        ) : (
          <AnimatedGlyph glyph={glyph} selected={index === currentIndex} />
        ),
      label: pageLabel(label, texts),
    })),
    selectedIndex: currentIndex,
    onDestinationSelected: (index: number) =>
      notifier(currentPageLabelProvider).set(navigationItems[index]!.label),
  }
  if (isDock) {
    const destinations = navigationItems.map(({ glyph, label }) => ({
      glyph,
      label: pageLabel(label, texts),
      icon: label === 'simpleMe' ? <BrandLogo size={28} /> : undefined,
    }))
    return <NavigationDock {...shared} destinations={destinations} />
  }
  if (viewMode === 'mobile') return <NavigationBar {...shared} />
  const toggle = () =>
    notifier(appSettingProvider).update((setting) => ({
      ...setting,
      sidebarExpanded: !setting.sidebarExpanded,
    }))
  const hasRoom = viewMode === 'desktop'
  return (
    <NavigationSidebar
      {...shared}
      expanded={hasRoom && sidebarExpanded}
      onToggle={hasRoom ? toggle : undefined}
    />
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
  // Drawn anew only when something changes in it.
  const page = useMemo(() => wasShown && item.builder(), [wasShown, item])
  return (
    <PageActivityScope value={isShown}>
      <div
        ref={tab}
        className="tab"
        inert={!isShown}
        style={{ '--side': Math.sign(distance) } as CSSProperties}
      >
        {isMobile ? page : <OwnPages>{page}</OwnPages>}
      </div>
    </PageActivityScope>
  )
}

/** In a wide window, what a tab opens stays in it. */
function OwnPages({ children }: { children: ReactNode }) {
  const [navigator] = useState(() => new BaseNavigator())
  return <Navigator navigator={navigator}>{children}</Navigator>
}
