import { bigint, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** The proxy or group through which a custom proxy connects in one profile. */
export const ProxyDialer = record({
  profileId: bigint,
  proxyId: bigint,
  target: string,
})
export interface ProxyDialer extends ValueOf<typeof ProxyDialer> {}
