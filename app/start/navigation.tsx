/*
 * Defines which pages the navigation offers and joins modules that do not import each other here:
 * the account parts are passed into the connection and lines views as children. Each entry holds a
 * builder instead of an element, so a page is created only when its builder is called.
 */
import { AccountCard } from '../account/account-card.tsx'
import { SimpleAccountEmptyState } from '../account/simple-account-empty-state.tsx'
import { SimpleMeView } from '../account/simple-me-view.tsx'
import { SimpleConnectionView } from '../connection/simple-connection-view.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { SimpleLinesView } from '../lines/simple-lines-view.tsx'
import type { NavigationItem } from '../state/navigation.ts'

/** The pages of the app, in their order. */
export const navigationItems: readonly NavigationItem[] = [
  {
    glyph: AppGlyphs.shield,
    label: 'simpleConnection',
    builder: () => (
      <SimpleConnectionView>
        <AccountCard />
      </SimpleConnectionView>
    ),
  },
  {
    glyph: AppGlyphs.globe,
    label: 'simpleLines',
    modes: ['desktop'],
    // This page is the only entry that names its modes; the others leave the field out.
    builder: () => (
      <SimpleLinesView>
        <SimpleAccountEmptyState />
      </SimpleLinesView>
    ),
  },
  { glyph: AppGlyphs.person, label: 'simpleMe', builder: () => <SimpleMeView /> },
]
