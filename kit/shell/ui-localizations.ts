/*
 * Carries the kit's own texts down the tree by context: a provider sets the whole set at once, and
 * the hook hands it to whichever control asks.
 */
import { createContext, use } from 'react'

/** The texts of the kit's own controls, which the app brings in the person's language. */
export interface UiLocalizations {
  readonly back: string
  readonly cancel: string
  readonly clearSearch: string
  readonly close: string
  readonly copy: string
  readonly cut: string
  readonly dialog: string
  readonly more: string
  readonly noSearchResults: string
  readonly paste: string
  readonly pasteRefused: string
  readonly search: string
  readonly select: string
  readonly selectAll: string
  readonly showLess: string
  readonly showMore: string
}

export const UiLocalizationsScope = createContext<UiLocalizations | undefined>(undefined)

export function useUiLocalizations(): UiLocalizations {
  const texts = use(UiLocalizationsScope)
  // The context's default is undefined, so a control with no provider above it fails as soon as it
  // renders, rather than drawing empty labels.
  if (!texts) throw new Error('The kit has no texts here: LumiraApp brings them.')
  return texts
}
