/*
 * Speaks both ends of the SOCKS5 handshake: it takes in clients that want a connection, and asks
 * another SOCKS5 server for one. Both sides agree on a way to sign in, check the password if one
 * is wanted, then exchange a command with an address and port. Messages carry no overall length,
 * so each field is read with exactly as many bytes as it has, and the order of the reads is the
 * order on the wire. What follows the handshake stays in the socket for the next reader.
 */
import type { Socket } from 'node:net'
import type { Section } from '../configuration/section.ts'
import { parseAddress } from '../rules/address.ts'
import { type Destination, Refusal } from '../traffic/destination.ts'
import { readStart } from './read-start.ts'
import { type ProxyRequest, relay, turnAway } from './relay.ts'

export const socksVersion = 5
const method = { none: 0, password: 2, unacceptable: 255 }
const passwordVersion = 1
const connectCommand = 1
const addressKind = { ipv4: 1, name: 3, ipv6: 4 }

/** The reply codes of a SOCKS5 server. */
const socksReply = {
  granted: 0,
  failed: 1,
  notAllowed: 2,
  hostUnreachable: 4,
  refused: 5,
  unknownCommand: 7,
  unknownAddress: 8,
} as const

/**
 * Reads a client's request. Returns undefined when it was refused: it has no valid credentials, or asks for something
 * other than a connection.
 */
export async function acceptSocksClient(
  socket: Socket,
  /** Whether this "user:password" may connect; missing when everybody may. */
  admits: ((credentials: string) => boolean) | undefined,
): Promise<ProxyRequest | undefined> {
  const [, methodCount = 0] = await readBytes(socket, 2)
  const methods = await readBytes(socket, methodCount)
  // Just one way is accepted: a client that offers nothing but a password is turned away when no
  // password is asked for.
  const wanted = admits ? method.password : method.none
  if (!methods.includes(wanted)) {
    turnAway(socket, Buffer.from([socksVersion, method.unacceptable]))
    return
  }
  socket.write(Buffer.from([socksVersion, wanted]))
  if (admits) {
    await readBytes(socket, 1)
    const user = await readShortText(socket)
    const password = await readShortText(socket)
    const admitted = admits(`${user}:${password}`)
    const verdict = Buffer.from([passwordVersion, admitted ? 0 : 1])
    if (!admitted) {
      turnAway(socket, verdict)
      return
    }
    socket.write(verdict)
  }
  const [, command, , kind] = await readBytes(socket, 4)
  const host = await readHost(socket, kind)
  // The kind decides the length of the address, so after an unknown one the port can't be located,
  // and reading stops here.
  if (host === undefined) return answer(socket, socksReply.unknownAddress)
  const port = (await readBytes(socket, 2)).readUInt16BE()
  if (command !== connectCommand) return answer(socket, socksReply.unknownCommand)
  return {
    destination: { host, port },
    grant(remote) {
      // The reply has to precede the first bytes from the remote side, or the client would take
      // those for the reply.
      answer(socket, socksReply.granted)
      return relay(socket, remote)
    },
    refuse: (error) => answer(socket, replyOf(error)),
  }
}

/** Sends a reply, and ends the connection unless the request is granted. */
function answer(socket: Socket, reply: number): undefined {
  const bytes = Buffer.from([socksVersion, reply, 0, addressKind.ipv4, 0, 0, 0, 0, 0, 0])
  if (reply === socksReply.granted) socket.write(bytes)
  else turnAway(socket, bytes)
}

function replyOf(error: unknown): number {
  if (error instanceof Refusal) return socksReply.notAllowed
  const { code } = error as NodeJS.ErrnoException
  if (code === 'ENOTFOUND') return socksReply.hostUnreachable
  return code === 'ECONNREFUSED' ? socksReply.refused : socksReply.failed
}

/** Requests a connection from a SOCKS5 server. */
export async function askForConnection(
  socket: Socket,
  { host, port }: Destination,
  options: Section,
): Promise<Socket> {
  const user = options.text('username', '')
  const wanted = user ? method.password : method.none
  socket.write(Buffer.from([socksVersion, 1, wanted]))
  const refuse = (why: string) => new Error(`The proxy "${options.text('name')}" ${why}`)
  if ((await readBytes(socket, 2))[1] !== wanted) throw refuse('wants another way to sign in')
  if (user) {
    const credentials = [user, options.text('password', '')].map(shortText)
    socket.write(Buffer.concat([Buffer.from([passwordVersion]), ...credentials]))
    if ((await readBytes(socket, 2))[1] !== 0) throw refuse('refused the password')
  }
  const target = Buffer.alloc(2)
  target.writeUInt16BE(port)
  const start = Buffer.from([socksVersion, connectCommand, 0])
  socket.write(Buffer.concat([start, writeHost(host), target]))
  const [, reply, , kind] = await readBytes(socket, 4)
  if (reply !== socksReply.granted) throw refuse(`answered ${reply}`)
  // Reads past the address and port that the server reports; left in the socket, they would pass
  // for the first data of the connection.
  await readHost(socket, kind)
  await readBytes(socket, 2)
  return socket
}

async function readHost(socket: Socket, kind: number | undefined): Promise<string | undefined> {
  switch (kind) {
    case addressKind.ipv4:
      return (await readBytes(socket, 4)).join('.')
    case addressKind.ipv6:
      return ((await readBytes(socket, 16)).toString('hex').match(/.{4}/g) ?? []).join(':')
    case addressKind.name:
      return await readShortText(socket)
  }
}

function writeHost(host: string): Buffer {
  const address = parseAddress(host)
  if (!address) return Buffer.concat([Buffer.from([addressKind.name]), shortText(host)])
  const kind = address.bits === 32 ? addressKind.ipv4 : addressKind.ipv6
  const bytes = address.value.toString(16).padStart(address.bits / 4, '0')
  return Buffer.concat([Buffer.from([kind]), Buffer.from(bytes, 'hex')])
}

async function readShortText(socket: Socket): Promise<string> {
  const [length = 0] = await readBytes(socket, 1)
  return (await readBytes(socket, length)).toString()
}

function shortText(text: string): Buffer {
  const bytes = Buffer.from(text)
  // The length has to fit in one byte, and counts UTF-8 bytes, not characters: 128 times "é" makes
  // 256, which is too long.
  if (bytes.length > 255) throw new RangeError('Too long a name or password for SOCKS')
  return Buffer.concat([Buffer.from([bytes.length]), bytes])
}

async function readBytes(socket: Socket, length: number): Promise<Buffer> {
  // `readStart` waits for data before it asks for the length, so reading an empty text through it
  // would hang until something else arrives.
  return length > 0 ? await readStart(socket, () => length) : Buffer.alloc(0)
}
