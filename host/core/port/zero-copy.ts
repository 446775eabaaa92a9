import { connect, type Socket, type TcpNetConnectOpts } from 'node:net'

/** Takes what arrives on a socket. The bytes stay valid only while it says that it can't take more. */
type Taker = (bytes: Buffer) => boolean

const takers = new WeakMap<Socket, Taker>()

/**
 * Opens a socket that reads into the same memory again and again, and `pour` sends on from there: fresh memory for all
 * that passes through is most of what a download costs. Other readers get copies, as from any socket.
 */
export function connectPourable(options: TcpNetConnectOpts): Socket {
  const buffer = spareBuffers.pop() ?? Buffer.allocUnsafeSlow(bufferLength)
  let isInUse = false
  const callback = (length: number): boolean => {
    const bytes = buffer.subarray(0, length)
    const takesMore = takers.get(socket)?.(bytes)
    isInUse = takesMore === false
    return takesMore ?? socket.push(Buffer.from(bytes))
  }
  const socket: Socket = outliveWrites(connect({ ...options, onread: { buffer, callback } }))
  socket.once('close', () => {
    if (!isInUse && spareBuffers.length < mostSpare) spareBuffers.push(buffer)
  })
  return socket
}

/**
 * A server that refuses an upload may close before it has read it all. Node destroys a socket whose write fails, and
 * with it the answer that has arrived. Of this one, writes fail only once the answer has been read to its end.
 */
export function outliveWrites<Kind extends Socket>(socket: Kind): Kind {
  type Done = (error?: Error | null) => void
  const [one, several] = [socket._write.bind(socket), socket._writev?.bind(socket)]
  let failure: Error | null | undefined
  const attempt = (write: (done: Done) => void, done: Done) => {
    const finish: Done = (error) => {
      failure ??= error
      done(socket.readableEnded ? failure : null)
    }
    if (failure) finish()
    else write(finish)
  }
  socket._write = (bytes, encoding, done) => attempt((finish) => one(bytes, encoding, finish), done)
  socket._writev = (parts, done) => attempt((finish) => several?.(parts, finish), done)
  return socket
}

/** The system gives the memory when it is first used: few connections need all of it. */
const bufferLength = 128 * 1024

/** Those of sockets that have closed, and from which nothing is being sent any more. */
const spareBuffers: Buffer[] = []
const mostSpare = 32

/** Sends all that arrives on one socket, and its end, on to another. */
export function pour(source: Socket, target: Socket): void {
  source.pipe(target)
  takers.set(source, (bytes) => {
    // Behind what still waits.
    if (source.readableLength > 0 || target.writableLength > 0)
      return source.push(Buffer.from(bytes))
    let waits = false
    target.write(bytes, () => {
      if (waits) source.resume()
    })
    waits = target.writableLength > 0
    return !waits
  })
}
