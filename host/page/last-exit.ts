import { join } from 'node:path'
import type { LastExit } from '../../device/system.ts'
import { exitNote } from '../storage/data-folder.ts'
import { leaveNote } from '../storage/leave-note.ts'
import { readTextIfThere } from '../storage/read-file.ts'

/**
 * Records that the person leaves the app now, so that a launch which they cut short doesn't count as a crash. The file
 * is written synchronously, since the process may be ending.
 */
export function noteExit(dataFolder: string): void {
  leaveNote(exitFile(dataFolder), String(new Date().getTime()))
}

export async function readLastExit(dataFolder: string): Promise<LastExit | undefined> {
  const timestamp = Number(await readTextIfThere(exitFile(dataFolder)))
  return timestamp > 0 ? { reason: userRequested, timestamp } : undefined
}

const exitFile = (dataFolder: string) => join(dataFolder, exitNote)

const userRequested = 10
