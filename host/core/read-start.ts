import type { Socket } from 'node:net'

/**
 * Reads the beginning of what the other side sends, and leaves the rest to the next reader. `findEnd` tells how long
 * the beginning is, or -1 while that can't be told. Fails when the other side ends before.
 */
export async function readStart(
  socket: Socket,
  findEnd: (bytes: Buffer) => number,
): Promise<Buffer> {
  let bytes = Buffer.alloc(0)
  for await (const part of socket.iterator({ destroyOnReturn: false })) {
    bytes = Buffer.concat([bytes, part as Buffer])
    const end = findEnd(bytes)
    if (end < 0 || end > bytes.length) continue
    if (end < bytes.length) socket.unshift(bytes.subarray(end))
    return bytes.subarray(0, end)
  }
  throw new Error('The connection ended early')
}
