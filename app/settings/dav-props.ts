import { string, type ValueOf } from '../common/kind.ts'
import { record } from '../common/record.ts'
import { storedPassword } from '../common/stored-password.ts'

/** A WebDAV server for backups. */
export const DAVProps = record({
  uri: string,
  user: string,
  password: storedPassword.or(''),
  fileName: string.or('backup.zip'),
})
export interface DAVProps extends ValueOf<typeof DAVProps> {}
