/*
 * Draws three page frames: a home page with tabs and a bottom sheet in a mobile scope, and a page
 * with a foot bar in a wide one. All three go through the same Page, which tells its content the
 * sheet type, builds the bar and simulates loading. Home adds the state for its selected tab and
 * for whether its navigation bar is visible.
 */
import { type ReactNode, useState } from 'react'
import { TextButton } from '../../controls/button.tsx'
import { TonalButtonTheme } from '../../controls/tonal-button.tsx'
import { AnimatedGlyph } from '../../glyphs/animated-glyph.tsx'
import type { Glyph } from '../../glyphs/glyph.ts'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { ListRow } from '../../lists/list-row.tsx'
import { ListSection } from '../../lists/list-section.tsx'
import { AppBar } from '../../shell/bars/app-bar.tsx'
import { AppBarActionButton } from '../../shell/bars/app-bar-action-button.tsx'
import { FloatingFootBar } from '../../shell/bars/floating-foot-bar.tsx'
import { AnimatedVisibility } from '../../shell/navigation/animated-visibility.tsx'
import { NavigationBar } from '../../shell/navigation/navigation-bar.tsx'
import { LumiraScaffold } from '../../shell/scaffold.tsx'
import { SheetProvider, type SheetType } from '../../shell/sheet-provider.tsx'
import { ViewScope } from '../../shell/view-scope.ts'
import './pages.css'

/** The frame of a page on a phone, in a bottom sheet, and in a wide window. */
export function Pages() {
  return (
    <div className="pages">
      <ViewScope value="mobile">
        <div className="page-frame">
          <Home />
        </div>
        <div className="page-frame sheet">
          <Page sheet="bottomSheet" title="Choose a line">
            <Rows count={4} />
          </Page>
        </div>
      </ViewScope>
      <ViewScope value="wide">
        <div className="page-frame wide">
          <Page title="A long title gives way to the buttons beside it">
            <FloatingFootBar bar={<TextButton>Allow all of them</TextButton>}>
              <Rows count={12} />
            </FloatingFootBar>
          </Page>
        </div>
      </ViewScope>
    </div>
  )
}

/**
 * Feeds the navigation bar's destinations and the page title alike. The selected tab is an index
 * into this table, so its order is the order of the bar.
 */
const tabs: [label: string, Glyph][] = [
  ['Connect', Glyphs.clipboard],
  ['Locations', Glyphs.search],
  ['A label that is too long', Glyphs.clear],
]

/**
 * The navigation bar stands beside Page, not in it. Page has no key, so choosing another tab
 * changes its title but keeps the instance, and a loading under way continues.
 */
function Home() {
  const [tab, setTab] = useState(0)
  // Toggled by a row in the page rather than in the bar itself, so it can be reached while the bar
  // is hidden. AnimatedVisibility stays rendered in both cases and gets the flag, which leaves it
  // room to animate the change.
  const [hasBar, setHasBar] = useState(true)
  return (
    <div className="home">
      <Page title={tabs[tab]![0]}>
        <div className="rows">
          <ListSection title="Below">
            <ListRow
              title="Navigation bar"
              trailing={hasBar ? 'shown' : 'hidden'}
              onTap={() => setHasBar(!hasBar)}
            />
          </ListSection>
          <ListRows count={12} />
        </div>
      </Page>
      <AnimatedVisibility visible={hasBar} motion="bottomNavigation">
        <NavigationBar
          destinations={tabs.map(([label, glyph], index) => ({
            icon: <AnimatedGlyph glyph={glyph} selected={index === tab} />,
            label,
          }))}
          selectedIndex={tab}
          onDestinationSelected={setTab}
        />
      </AnimatedVisibility>
    </div>
  )
}

function Page({
  sheet = 'page',
  title,
  children,
}: {
  /**
   * Goes to SheetProvider for everything inside, and also picks the title style: pageTitle for
   * 'page', headline for any other type.
   */
  sheet?: SheetType
  title: string
  children: ReactNode
}) {
  // Belongs to one Page, so loading in one frame leaves the other two alone. It reaches both the
  // scaffold and the search button.
  const [isLoading, setIsLoading] = useState(false)
  // Shared by both bar buttons: there is no navigator here, so Back has nowhere to go and shows
  // the loading state too.
  const load = () => {
    setIsLoading(true)
    // setTimeout passes its third argument on to the callback, so this calls setIsLoading(false)
    // after 4 seconds.
    setTimeout(setIsLoading, 4000, false)
  }
  return (
    <SheetProvider type={sheet}>
      <LumiraScaffold
        isLoading={isLoading}
        bar={
          <TonalButtonTheme size="bar">
            <AppBar
              leading={
                <AppBarActionButton
                  data={{ glyph: Glyphs.backArrow, tooltip: 'Back', onPressed: load }}
                />
              }
              title={title}
              titleStyle={sheet === 'page' ? 'pageTitle' : 'headline'}
              actions={
                <AppBarActionButton
                  data={{ glyph: Glyphs.search, tooltip: 'Load', onPressed: load, isLoading }}
                />
              }
            />
          </TonalButtonTheme>
        }
      >
        {children}
      </LumiraScaffold>
    </SheetProvider>
  )
}

function Rows({ count }: { count: number }) {
  return (
    <div className="rows">
      <ListRows count={count} />
    </div>
  )
}

/**
 * An index will do as the key, because a row's text derives from its index alone and rows never
 * change their order.
 */
function ListRows({ count }: { count: number }) {
  return (
    <ListSection title="Lines">
      {Array.from({ length: count }, (_, index) => (
        <ListRow key={index} title={`Line ${index + 1}`} onTap={() => {}} />
      ))}
    </ListSection>
  )
}
