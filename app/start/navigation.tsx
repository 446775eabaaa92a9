import { AccountCard } from '../account/account-card.tsx'
import { SimpleConnectionView } from '../connection/simple-connection-view.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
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
]
