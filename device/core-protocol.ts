/**
 * The messages between the app and the proxy core, as JSON with the core's own keys.
 *
 * Calls cross as text, because an id in them may have 64 bits, and because the page decides where it reads a large
 * answer.
 */
export interface CoreCall {
  id: string
  method: keyof CoreMethods
  arguments?: unknown
}

/** Holds a result (if the method has one), an error, or a file with the answer in it. Whoever reads the file deletes it. */
export interface CoreAnswer {
  id: string
  result?: unknown
  error?: CoreError
  file?: string
}

export interface CoreError {
  code: CoreErrorCode
  /** The sentence that the person reads. */
  message: string
  details?: unknown
}

export type CoreErrorCode =
  /** The core has not been started or initialised, or has ended. */
  | 'core_unavailable'
  /** The core ended while it worked on the call. */
  | 'transport_disconnected'
  | 'config_rejected'
  /** The port can't be opened. If another program uses it, `details.usedPort` is its number. */
  | 'port_unavailable'
  /** A download was refused; `details.statusCode` says how. */
  | 'request_bad_response'
  /** A download failed; `details.reason` is "timeout", "dns", "tls" or "connection". */
  | 'request_error'
  | 'rule_set_empty'
  | 'rule_set_mixed'
  | 'rule_set_invalid'
  /** The call itself is wrong: an unknown method, or a path outside the app's directories. */
  | 'invalid_call'
  | 'internal_error'

export interface CoreMethods {
  'core.initialized'(): boolean
  'core.init'(options: { 'home-dir': string; version: string }): void

  /**
   * Without a base, the configuration is "config.yaml" in the home directory. With one that it can't use, the core lets
   * nothing through.
   */
  'config.setup'(options: {
    base?: SetupBase
    'selected-map'?: Record<string, string>
    options?: CoreOptions
  }): void
  /** Changes settings that need no new configuration. Missing ones stay as they are. */
  'config.update'(options: UpdateOptions): void
  /** Ends all open connections and lets nothing through until the next `config.setup`, as a new core does. */
  'config.close'(): void
  /** Returns the error in a profile; an empty text when it is valid. */
  'config.validate'(options: { path: string }): string
  /** The whole profile, with its rules under "rule". */
  'config.read'(options: { path: string }): Record<string, unknown>
  /** The text of an age-encrypted file. */
  'config.decrypt'(options: { path: string; 'secret-key': string }): string
  'profile.base'(options: { path: string }): ProfileBase
  /** Deletes the files that the core has stored for a profile. */
  'profile.clearEffect'(options: { 'profile-id': number | bigint }): void
  /** Returns the proxies in a file of share links, plain or in base64. */
  'proxy.convert'(options: { path: string }): Record<string, unknown>[]

  'provider.list'(): ProviderState[]
  'provider.update'(options: { name: string }): void
  /** Downloads the rule set if there is a URL, compiles it, and returns its kind. */
  'ruleSet.compile'(options: { name: string; url: string }): {
    behavior: RuleSetBehavior
    format: RuleSetFormat
  }

  'proxy.list'(): { proxies: Record<string, ProxyState>; all: string[] }
  'proxy.select'(options: { 'group-name': string; 'proxy-name': string }): {
    /** Why the selection failed; empty when it succeeded. */
    message: string
    changed: boolean
  }
  'proxy.testDelay'(options: {
    'proxy-name': string
    'test-url': string
    /** In milliseconds. */
    timeout: number
  }): DelayState

  /** Bytes of the last second. */
  'traffic.current'(options: { 'only-proxy'?: boolean }): TrafficCount
  /** Bytes since the last reset. */
  'traffic.total'(options: { 'only-proxy'?: boolean }): TrafficCount
  'traffic.reset'(): void
  'connection.list'(): { connections: ConnectionState[] }
  /** Clears the DNS cache. Open connections go on. */
  'connection.reset'(): void
  'connection.closeAll'(): void
  /** The core sends its log only between `log.start` and `log.stop`. */
  'log.start'(): void
  'log.stop'(): void
  /** Sets the VPN options that apply from the next `listener.start` on. Called by the host's VPN service. */
  'vpn.prepare'(options: VpnOptionsState): void
  'listener.start'(): void
  /** Also ends the connections that came through the port. */
  'listener.stop'(): void
}

/** A stored profile, and the app's changes to it. */
export interface SetupBase {
  path: string
  /** YAML. Its rules come before the profile's; its MATCH rule and all other keys replace the profile's. */
  overlay: string
  /** The target of traffic that no rule matches, when neither the overlay nor the profile has a MATCH rule. */
  'fallback-target'?: string | null
  /** The rules for a profile that has none but MATCH. */
  'default-rules'?: string[]
}

export interface CoreOptions {
  'test-url'?: string
  'skip-cert-verify'?: boolean
  'delay-test-timeout'?: number
  'mitm-capture'?: boolean
}

/** The VPN options that also apply without a tunnel. */
export interface VpnOptionsState {
  /** Whether destinations may have IPv6 addresses. */
  ipv6: boolean
  /** The ranges of addresses that take a line, such as "0.0.0.0/5"; all do when there is none. */
  routeAddress: readonly string[]
  accessControlProps?: AccessControlState
}

/** Which of the installed apps take a line: only those that are accepted, or all but the rejected ones. */
export interface AccessControlState {
  enable: boolean
  mode: 'acceptSelected' | 'rejectSelected'
  acceptList: readonly string[]
  rejectList: readonly string[]
}

export interface UpdateOptions {
  mode?: 'rule' | 'global' | 'direct'
  'mixed-port'?: number
  'allow-lan'?: boolean
  'log-level'?: CoreLogLevel
  ipv6?: boolean
  'unified-delay'?: boolean
  /** The `User-Agent` header of the core's downloads. */
  'global-ua'?: string
  /** Each "user:password". */
  authentication?: string[]
  options?: CoreOptions
}

export interface ProfileBase {
  /** The profile without its rules. */
  config: Record<string, unknown>
  digest: string
  /** The profile's rules of type MATCH. */
  'match-rules': string[]
  /** The target of traffic that no rule matches; empty when the profile has no group. */
  'fallback-target': string
  'proxy-count': number
  'group-count': number
  'rule-count': number
}

export type RuleSetBehavior = 'domain' | 'ipcidr' | 'classical'
export type RuleSetFormat = 'yaml' | 'text' | 'mrs'

export interface ProviderState {
  name: string
  type: 'proxy' | 'rule'
  count: number
  /** When it was loaded last, in ISO 8601; missing until then. */
  'update-at'?: string
}

/** A proxy or a group of proxies. Only a group has `all`, the names of its proxies, and what follows it. */
export interface ProxyState {
  name: string
  type: string
  'provider-name'?: string
  all?: string[]
  now?: string
  hidden?: boolean
  testUrl?: string
  icon?: string
}

export interface DelayState {
  name: string
  url: string
  /** Milliseconds; -1 when the test timed out, -2 when it failed. */
  value: number
}

export interface TrafficCount {
  up: number
  down: number
}

export interface ConnectionState {
  id: string
  upload: number
  download: number
  uploadSpeed?: number
  downloadSpeed?: number
  /** In ISO-8601 form. */
  start: string
  metadata: {
    network: 'tcp'
    sourceIP: string
    sourcePort: string
    destinationIP: string
    destinationPort: string
    host: string
  }
  /** From the proxy that carries the traffic to the group that the rule names. */
  chains: string[]
  rule: string
  rulePayload: string
}

export type CoreLogLevel = 'debug' | 'info' | 'warning' | 'error' | 'silent'

/** Logs and statistics. Sent in batches on the service channel with the method "reports"; some may be lost. */
export type CoreReport =
  | { type: 'log'; data: { LogLevel: CoreLogLevel; Payload: string } }
  | { type: 'request'; data: ConnectionState }
  /** A connection has ended, with its final counts. */
  | { type: 'requestTraffic'; data: ConnectionState }
  | { type: 'dns'; data: DnsState }

/** All events. Those that are no reports are sent one by one, with the method "event". */
export type CoreEvent =
  | CoreReport
  /** A delay that the core measured by itself. */
  | { type: 'delay'; data: DelayState }
  /** The name of a provider that was loaded. */
  | { type: 'loaded'; data: string }
  /** The core has ended by itself; the text is for the log. */
  | { type: 'crash'; data: string }
  | { type: 'dialerLoop'; data: string[] }
  /** Other devices can't reach the core at this port number: another program uses it on an address in their network. */
  | { type: 'lanRefused'; data: number }

export interface DnsState {
  domain: string
  type: 'A' | 'AAAA'
  initiator: 'rule' | 'direct' | 'proxy'
  upstream: string
  cached: boolean
  answers: string[]
  error: string
  /** Milliseconds. */
  delay: number
  time: string
}
