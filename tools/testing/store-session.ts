import { join } from 'node:path'
import { accountKeys } from '../../app/account/session/token-keys.ts'
import { createKeyStore } from '../../host/storage/key-store.ts'
import { seedEmail } from '../../service/accounts.ts'
import type { Service } from '../../service/service.ts'
import document from '../../service/testing/platform.json' with { type: 'json' }

/** Signs an account such as "demo" in, and stores its session where the app will look for it. */
export async function storeSession(
  dataFolder: string,
  { accounts }: Service,
  name: string,
): Promise<void> {
  const device = { platform: 'linux', model: 'Test machine' }
  const { auth_data } = accounts.signIn(accounts.get(seedEmail(name)), device)
  const keys = createKeyStore(join(dataFolder, 'secrets.json'), undefined)
  await keys.write(accountKeys(document.platform_id).session, auth_data)
}
