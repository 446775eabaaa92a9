import { AppGlyphs } from '../elements/app-glyphs.ts'
import type { NavigationItem } from '../state/navigation.ts'
import { SimpleStoreView } from '../store/open-store.tsx'
import { SimpleConnectionView } from './connect/connection-view.tsx'
import { SimpleLinesView } from './lines/lines-view.tsx'
import { SimpleMeView } from './me/me-view.tsx'

/** The pages of the app, in their order. */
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
