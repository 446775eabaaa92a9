import { useSyncExternalStore } from 'react'
import { type AppLocalizations, currentAppLocalizations } from './app-localizations.ts'

/** The texts of the current language. The component is rendered again when that changes. */
export function useAppLocalizations(): AppLocalizations {
  return useSyncExternalStore(follow, current)
}

const follow = (listener: () => void) => currentAppLocalizations.subscribe(listener)
const current = () => currentAppLocalizations.value
