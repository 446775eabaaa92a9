import { currentAppLocalizations } from '../../app/texts/app-localizations.ts'
import { type Place, placesOf, type Visitor } from '../../tools/testing/places.ts'

export const wide = { width: 1280, height: 800 }

/** The places that can be opened again and again: their buttons change nothing, and send no request first. */
export function plainPlacesOf(visitor: Visitor, isWide = false): Place[] {
  const texts = currentAppLocalizations.value
  const plain = (places: readonly Place[] = []): Place[] => {
    const firstStep = places.findIndex(({ kind }) => kind === 'step')
    return places
      .slice(0, firstStep < 0 ? undefined : firstStep)
      .filter(({ by }) => by !== texts.checkUpdate)
      .map((place) => ({ ...place, within: plain(place.within) }))
  }
  return plain(placesOf(visitor, texts, isWide))
}

export const nameOf = ({ by }: Place): string => (typeof by === 'string' ? by : by.source.slice(1))
