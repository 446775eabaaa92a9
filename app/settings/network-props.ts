import { storedPassword } from '../common/machine/stored-password.ts'
import { boolean, listOf, string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

/** The login for the core's port. */
export const AuthenticationProps = record({
  enable: boolean.or(false),
  username: string.or(''),
  password: storedPassword.or(''),
})
export interface AuthenticationProps extends ValueOf<typeof AuthenticationProps> {}

/** The core's `authentication` list: "user:password", or empty when the port needs no login. */
export const credentials = ({ enable, username, password }: AuthenticationProps): string[] =>
  enable && username ? [`${username}:${password}`] : []

/** The default hosts that connect directly: large downloads and the local network. */
const bypassDomain = [
  '*.apple.com',
  '*.icloud.com',
  '*.microsoft.com',
  '*.windowsupdate.com',
  '*.steamcontent.com',
  'localhost',
  '*.local',
  '127.*',
  '10.*',
  '172.16.*',
  '172.17.*',
  '172.18.*',
  '172.19.*',
  '172.2*',
  '172.30.*',
  '172.31.*',
  '192.168.*',
]

export const NetworkProps = record({
  systemProxy: boolean.or(true),
  /** Hosts that bypass the VPN's HTTP proxy. */
  bypassDomain: listOf(string).or(bypassDomain),
  /** Whether private addresses stay out of the tunnel. */
  bypassPrivateRoute: boolean.or(true),
  autoSetSystemDns: boolean.or(true),
  /** Whether the core also asks the resolver of the system. */
  appendSystemDns: boolean.or(false),
  authentication: AuthenticationProps.or(AuthenticationProps.defaults),
})
export interface NetworkProps extends ValueOf<typeof NetworkProps> {}
