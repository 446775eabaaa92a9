import { connect, type Socket, type TcpNetConnectOpts } from 'node:net'

/** Receives what a socket reads. Returns false to pause the socket, which keeps the bytes valid until it resumes. */
type Receiver = (bytes: Buffer) => boolean

const receivers = new WeakMap<Socket, Receiver>()

/**
 * Opens a socket that reads into one buffer again and again, from which `pipeZeroCopy` writes: new memory for all that
 * passes through is most of what a download costs. Other readers get copies, as from any socket.
 */
export function connectZeroCopy(options: TcpNetConnectOpts): Socket {
  const buffer = spareBuffers.pop() ?? Buffer.allocUnsafeSlow(bufferBytes)
  let isInUse = false
  const callback = (length: number): boolean => {
    const bytes = buffer.subarray(0, length)
    const takesMore = receivers.get(socket)?.(bytes)
    isInUse = takesMore === false
    return takesMore ?? socket.push(Buffer.from(bytes))
  }
  const socket: Socket = deferWriteErrors(connect({ ...options, onread: { buffer, callback } }))
  socket.once('close', () => {
    if (!isInUse && spareBuffers.length < maxSpareBuffers) spareBuffers.push(buffer)
  })
  return socket
}

/**
 * A server that refuses an upload may close before it has read it all. Node destroys a socket whose write fails, and
 * with it the answer that has arrived. This socket reports a failed write only once the answer has been read.
 */
export function deferWriteErrors<Kind extends Socket>(socket: Kind): Kind {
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

/** The system allocates memory only when it is first used, and few connections need the whole buffer. */
const bufferBytes = 128 * 1024

/** The buffers of closed sockets, from which nothing is being written any more. */
const spareBuffers: Buffer[] = []
const maxSpareBuffers = 32

/** Pipes a socket that `connectZeroCopy` has opened into another. */
export function pipeZeroCopy(source: Socket, target: Socket): void {
  source.pipe(target)
  receivers.set(source, (bytes) => {
    // Data that still waits has to be written first.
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
