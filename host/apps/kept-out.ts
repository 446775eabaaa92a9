import type { AccessControlState } from '../../device/core-protocol.ts'
import { type Entry, readEntries } from './entries.ts'
import { programsOf, wordsOf } from './programs.ts'

/**
 * The programs of the apps that a person excludes from the VPN (split tunnelling). Programs of no app stay protected: a
 * protected app may run them, and nobody could have excluded them.
 */
export async function findKeptOut(choice: AccessControlState): Promise<Set<string>> {
  const isWhitelist = choice.mode === 'acceptSelected'
  const selected = new Set(isWhitelist ? choice.acceptList : choice.rejectList)
  const isSelected = ({ id }: { id: string }) => selected.has(id)
  // The app hides system entries, such as link handlers, so these exclude nothing: a selected app may run them.
  const counts = (entry: Entry) => !isWhitelist || !entry.isSystem || isSelected(entry)
  const entries = (await readEntries()).filter(counts)
  const claims = (await Promise.all(entries.map(claimsOf))).flat()
  const keptOut = [...Map.groupBy(claims, ({ path }) => path)].filter(([, apps]) =>
    isWhitelist ? !apps.some(isSelected) : nearestOf(apps).every(isSelected),
  )
  return new Set(keptOut.map(([path]) => path))
}

/** An app that runs a program. Several may run the same: a browser, and each site that it has put into the menu. */
interface Claim {
  id: string
  path: string
  /** The lowest is that of the app by whose name people know the program. */
  distance: number
}

async function claimsOf({ id, command, isSystem }: Entry): Promise<Claim[]> {
  const words = wordsOf(command).filter((word) => !/^(%\w|--)$/.test(word))
  const distance = (isSystem ? 100 : 0) + (words.length > 1 ? 10 : 0)
  return (await programsOf(words)).flatMap(({ path, depth }) =>
    // Some launchers are compiled, and run the program beside them that has the same name with such an ending.
    ['', '-bin', '.bin'].map((end) => ({ id, path: path + end, distance: distance + depth })),
  )
}

function nearestOf(claims: Claim[]): Claim[] {
  const least = Math.min(...claims.map(({ distance }) => distance))
  return claims.filter(({ distance }) => distance === least)
}
