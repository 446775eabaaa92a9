/** The host can't start; the message tells the person what to do. */
export class StartError extends Error {
  override readonly name: string = 'StartError'
}
