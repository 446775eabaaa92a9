import type { Socket } from 'node:net'

/**
 * Reads the beginning of what the other side sends, and leaves the rest to the next reader. `findEnd` returns the
 * length of the beginning, or -1 while it isn't known. Throws when the connection ends before.
 */
export async function readStart(
  socket: Socket,
  findEnd: (bytes: Buffer) => number,
): Promise<Buffer> {
  let bytes: Buffer | undefined
  for (;;) {
    const part: Buffer | null = socket.read()
    if (!part) {
      await waitForData(socket)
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
function waitForData(socket: Socket): Promise<void> {
  if (!socket.readable) throw socket.errored ?? new Error('The connection ended early')
  return new Promise((resolve) => {
    const proceed = () => {
      socket.off('readable', proceed).off('end', proceed).off('close', proceed)
      resolve()
    }
    socket.on('readable', proceed).on('end', proceed).on('close', proceed)
  })
}
