/** The machine's network connections. */
export interface Network {
  /** Reports the kinds of connections that are up, now and after each change, until the signal is aborted. */
  follow(onChange: (kinds: ConnectionKind[]) => void, signal: AbortSignal): Promise<void>
  /** The machine's address in its own network; empty when it has none. */
  localAddress(): Promise<string>
}

export type ConnectionKind = 'wifi' | 'ethernet' | 'mobile' | 'vpn' | 'other'
