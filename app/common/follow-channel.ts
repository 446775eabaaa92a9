import type { ChannelEvent, Channels } from '../../device/channels.ts'
import { DeviceError } from '../../device/device-error.ts'
import { compactError } from './compact-error.ts'
import { commonPrint } from './log.ts'

/** Tells what a channel of the machine sends by itself, until the returned function is called. */
export function followChannel(
  channels: Channels,
  name: string,
  tell: (event: ChannelEvent) => void,
): () => void {
  const end = new AbortController()
  channels.follow(name, tell, end.signal).catch((error: unknown) => {
    if (error instanceof DeviceError && error.kind === 'cancelled') return
    commonPrint.log(`Nothing more is heard of ${name}: ${compactError(error)}`, 'warning')
  })
  return () => end.abort()
}
