import type { Files } from '../../../device/files.ts'

/** Whether a file is encrypted in the armoured form of the "age" format. */
export async function isAgeEncrypted(files: Files, path: string): Promise<boolean> {
  return (await files.readStart(path, armourHeader.length)) === armourHeader
}

const armourHeader = '-----BEGIN AGE ENCRYPTED FILE-----'
