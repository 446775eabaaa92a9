/*
 * Defines the app's main pages and how each is built. The order matters, because the bars show the
 * items in this order and fall back to the first one.
 */
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import type { NavigationItem } from '../state/view/navigation.ts'
import { SimpleStoreView } from '../store/open-store.tsx'
import { SimpleConnectionView } from './connect/connection-view.tsx'

/**
 * The module is loaded by a dynamic import, so importing it statically elsewhere would pull it
 * into the initial code again.
 */
const SimpleLinesView = lazyPage(
  async () => (await import('./lines/lines-view.tsx')).SimpleLinesView,
)
const SimpleMeView = lazyPage(async () => (await import('./me/me-view.tsx')).SimpleMeView)

/** The app's main pages, in the order of the navigation bars. */
export const navigationItems: readonly NavigationItem[] = [
  {
    glyph: AppGlyphs.shield,
    label: 'simpleConnection',
    builder: () => <SimpleConnectionView />,
  },
  {
    glyph: AppGlyphs.globe,
    label: 'simpleLines',
    modes: ['desktop'],
    builder: () => <SimpleLinesView />,
  },
  {
    glyph: AppGlyphs.bag,
    label: 'simpleStore',
    modes: ['desktop'],
    builder: () => <SimpleStoreView />,
  },
  { glyph: AppGlyphs.person, label: 'simpleMe', builder: () => <SimpleMeView /> },
]
