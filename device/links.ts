/** Links that lead out of the app, and those that lead into it. */
export interface Links {
  /** Opens a web or mail address in the program that the person uses for it. Fails for any other address. */
  open(address: string): Promise<void>
  /** Returns the URL by which a browser on this machine finds the address. It differs only for the played service. */
  locate(address: string): Promise<string>
  /**
   * Calls back with each link to the app that is opened outside of it, until the signal is aborted. Begins with those
   * that came while nobody listened.
   */
  follow(onLink: (link: string) => void, signal: AbortSignal): Promise<void>
}
