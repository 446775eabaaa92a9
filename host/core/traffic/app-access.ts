import type { AccessControlState } from '../../../device/core-protocol.ts'
import { findKeptOut } from '../../apps/kept-out.ts'
import { Owners } from '../../apps/owners.ts'
import type { SocketAddresses } from '../../apps/socket-table.ts'

/** Finds out whether a local client is an app that the person excludes from the VPN. In doubt, it isn't. */
export class AppAccess {
  readonly #keptOut: Promise<ReadonlySet<string>>
  readonly #owners = new Owners()
  readonly #warn: (error: Error) => void

  constructor(choice: AccessControlState, warn: (text: string) => void) {
    this.#warn = ({ message }) => warn(`Apps can’t be told apart: ${message}`)
    this.#keptOut = findKeptOut(choice).catch((error) => {
      this.#warn(error)
      return new Set()
    })
  }

  async keepsOut(client: SocketAddresses): Promise<boolean> {
    const keptOut = await this.#keptOut
    if (keptOut.size === 0) return false
    const program = await this.#owners.programOf(client).catch(this.#warn)
    return !!program && keptOut.has(program)
  }
}
