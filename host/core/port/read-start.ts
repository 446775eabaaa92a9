import type { Socket } from 'node:net'

/**
 * Reads the beginning of what the other side sends, and leaves the rest to the next reader. `findEnd` tells how long
 * the beginning is, or -1 while that can't be told. Fails when the other side ends before.
 */
export async function readStart(
  socket: Socket,
  findEnd: (bytes: Buffer) => number,
): Promise<Buffer> {
  let bytes: Buffer | undefined
  for (;;) {
    const part: Buffer | null = socket.read()
    if (!part) {
      await hearFrom(socket)
      continue
    }
    bytes = bytes ? Buffer.concat([bytes, part]) : part
    const end = findEnd(bytes)
    if (end < 0 || end > bytes.length) continue
    if (end < bytes.length) socket.unshift(bytes.subarray(end))
    return bytes.subarray(0, end)
  }
}

/** Waits until there is more to read, or nothing more will come. A socket's own iterator costs several times as much. */
function hearFrom(socket: Socket): Promise<void> {
  if (!socket.readable) throw socket.errored ?? new Error('The connection ended early')
  return new Promise((resolve) => {
    const hear = () => {
      socket.off('readable', hear).off('end', hear).off('close', hear)
      resolve()
    }
    socket.on('readable', hear).on('end', hear).on('close', hear)
  })
}
