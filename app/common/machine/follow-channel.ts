import type { ChannelEvent, Channels } from '../../../device/channels.ts'
import { followMachine } from './follow-machine.ts'

/** Tells what a channel of the machine sends by itself, until the returned function is called. */
export function followChannel(
  channels: Channels,
  name: string,
  tell: (event: ChannelEvent) => void,
): () => void {
  return followMachine(name, (signal) => channels.follow(name, tell, signal))
}
