/*
 * A listener records three values from the shared state while the current profile and the language
 * change. The list at the end shows both what was told and, by its length, what wasn't.
 */
import { afterEach, expect, test } from 'vitest'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { normalProfile, type Profile } from '../profiles/profile.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { hold } from '../state/container/provide.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { sharedStateProvider } from './shared-state.ts'

// The loaded language outlives a container, so it is set back for other tests.
afterEach(() => loadAppLocalizations('en'))

test('changes only with the line, the profile’s name and the language', async () => {
  const profile = hold<Profile | null>(null)
  const state = new StateContainer([override(currentProfileProvider, profile)])
  const told: unknown[] = []
  state.listen(sharedStateProvider, ({ currentProfileName, stopText, setupParams }) =>
    told.push([currentProfileName, stopText, Object.fromEntries(setupParams?.selectedMap ?? [])]),
  )
  const select = (proxyName: string, currentGroupName: string) =>
    state.notifier(profile).set({
      ...normalProfile({ label: 'Home' }),
      selectedMap: new Map([
        ['Main', proxyName],
        ['Other', 'DIRECT'],
      ]),
      currentGroupName,
    })
  select('Tokyo', 'Main')
  // This sets a new profile object with a new map, but only currentGroupName differs, so no entry
  // may follow: four changes give three entries.
  select('Tokyo', 'Other')
  select('Osaka', 'Main')
  await loadAppLocalizations('fr')
  expect(told).toEqual([
    ['Home', 'Stop', { Main: 'Tokyo' }],
    ['Home', 'Stop', { Main: 'Osaka' }],
    ['Home', 'Arrêter', { Main: 'Osaka' }],
  ])
  state.dispose()
})
