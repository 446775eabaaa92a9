import type { ChannelEvent, Channels } from '../../../device/channels.ts'
import { followMachine } from './follow-machine.ts'

/** Passes the events of a device channel to the listener, until the returned function is called. */
export function followChannel(
  channels: Channels,
  name: string,
  tell: (event: ChannelEvent) => void,
): () => void {
  return followMachine(name, (signal) => channels.follow(name, tell, signal))
}
