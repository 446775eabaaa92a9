import { type ComponentProps, useLayoutEffect, useState } from 'react'
import { moveFocus } from '../../kit/focus/focus-moved-by-key.ts'
import { AnimatedGlyph } from '../../kit/glyphs/animated-glyph.tsx'
import { AnimatedVisibility } from '../../kit/shell/navigation/animated-visibility.tsx'
import { NavigationBar } from '../../kit/shell/navigation/navigation-bar.tsx'
import { NavigationDock } from '../../kit/shell/navigation/navigation-dock.tsx'
import { NavigationSidebar } from '../../kit/shell/navigation/navigation-sidebar.tsx'
import { BrandLogo } from '../elements/icons/brand-logo.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appSettingProvider } from '../state/settings.ts'
import {
  currentPageLabelProvider,
  itemsFor,
  type NavigationItemMode,
  navigationItemsStateProvider,
  shownPageLabelProvider,
} from '../state/view/navigation.ts'
import { viewModeProvider } from '../state/view/size.ts'
import { pageLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'

/** The navigation: a sidebar in a wide window, and on a phone a bar or a floating dock at the bottom. */
export function NavigationBars({ place }: { place: 'beside' | 'below' | 'none' }) {
  const floats = useProvider(appSettingProvider, (setting) => setting.floatingNavigationBar)
  return (
    <>
      <AnimatedBar motion="sidebar" visible={place === 'beside'}>
        <Sidebar />
      </AnimatedBar>
      <AnimatedBar motion="bottomNavigation" visible={place === 'below'}>
        {floats ? <Dock /> : <BottomBar />}
      </AnimatedBar>
    </>
  )
}

/** Shows or hides a bar with an animation. It is rendered once it is needed, since most windows use only one bar. */
function AnimatedBar({ children, ...place }: ComponentProps<typeof AnimatedVisibility>) {
  const [wasVisible, setWasVisible] = useState(place.visible)
  if (place.visible && !wasVisible) setWasVisible(true)
  useLayoutEffect(() => {
    // Moves the focus from the bar that disappears to this one.
    const bars = document.activeElement?.closest('.animated-visibility[inert]')?.parentElement
    const current = `[data-motion=${place.motion}] [aria-current]`
    const destination = place.visible && bars?.querySelector<HTMLElement>(current)
    if (destination) moveFocus(destination)
  }, [place.visible, place.motion])
  return <AnimatedVisibility {...place}>{wasVisible && children}</AnimatedVisibility>
}

function Sidebar() {
  const { notifier } = useContainer()
  const hasRoom = useProvider(viewModeProvider) === 'desktop'
  const isExpanded = useProvider(appSettingProvider, (setting) => setting.sidebarExpanded)
  const toggle = () =>
    notifier(appSettingProvider).update((setting) => ({ ...setting, sidebarExpanded: !isExpanded }))
  return (
    <NavigationSidebar
      {...withIcons(useChoice('desktop', 24))}
      expanded={hasRoom && isExpanded}
      onToggle={hasRoom ? toggle : undefined}
    />
  )
}

const BottomBar = () => <NavigationBar {...withIcons(useChoice('mobile', 24))} />

const Dock = () => <NavigationDock {...useChoice('mobile', 28)} />

/** The destinations of one layout. They don't depend on the current one, so that a disappearing bar keeps its own. */
function useChoice(mode: NavigationItemMode, logoSize: number) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const items = itemsFor(mode, useProvider(navigationItemsStateProvider))
  const shown = useProvider(shownPageLabelProvider)
  const index = items.findIndex(({ label }) => label === shown)
  return {
    destinations: items.map(({ glyph, label }) => ({
      glyph,
      label: pageLabel(label, texts),
      icon: label === 'simpleMe' ? <BrandLogo size={logoSize} /> : undefined,
    })),
    selectedIndex: Math.max(0, index),
    onDestinationSelected: (chosen: number) =>
      notifier(currentPageLabelProvider).set(items[chosen]!.label),
  }
}

/** Renders the destinations' icons for the bars. The dock renders them itself. */
const withIcons = (choice: ReturnType<typeof useChoice>) => ({
  ...choice,
  destinations: choice.destinations.map(({ glyph, label, icon }, index) => ({
    label,
    icon: icon ?? <AnimatedGlyph glyph={glyph} selected={index === choice.selectedIndex} />,
  })),
})
