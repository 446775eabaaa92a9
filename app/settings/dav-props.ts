/*
 * Reads and writes the backup server's settings; uri and user are required, while password and
 * fileName have defaults.
 */
import { storedPassword } from '../common/machine/stored-password.ts'
import { string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

/** A WebDAV server for backups. */
export const DAVProps = record({
  uri: string,
  user: string,
  password: storedPassword.or(''),
  fileName: string.or('backup.zip'),
})
export interface DAVProps extends ValueOf<typeof DAVProps> {}
