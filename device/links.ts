/** Links that lead out of the app, and those that lead into it. */
export interface Links {
  /** Opens a web or mail address in the program that the person uses for it. Fails for any other address. */
  open(address: string): Promise<void>
  /** Where a browser on this machine finds the address, which differs for a host that is played here. */
  locate(address: string): Promise<string>
  /**
   * Tells each link of the app's own that was opened elsewhere, until the signal is aborted. Those that came while
   * nobody listened are told first.
   */
  follow(onLink: (link: string) => void, signal: AbortSignal): Promise<void>
}
