import { useSyncExternalStore } from 'react'
import { type AppLocalizations, currentAppLocalizations } from './app-localizations.ts'

/** The texts for a screen, which is drawn again when the language changes. */
export function useAppLocalizations(): AppLocalizations {
  return useSyncExternalStore(follow, current)
}

const follow = (listener: () => void) => currentAppLocalizations.subscribe(listener)
const current = () => currentAppLocalizations.value
