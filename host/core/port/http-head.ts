import type { Socket } from 'node:net'
import { readStart } from './read-start.ts'

/** What stands before the body of a request or an answer. */
export interface Head {
  start: string
  /** Each as it was written: "Name: value". */
  fields: string[]
}

/** Fails on a head without an end. */
export async function readHead(socket: Socket): Promise<Head> {
  const [start = '', ...fields] = (await readUntil(socket, '\r\n\r\n')).split('\r\n')
  return { start, fields }
}

/** Fails on one that a client might read in another way than the core. */
export async function readAnswerHead(socket: Socket): Promise<Head> {
  const head = await readHead(socket)
  if (!statusLine.test(head.start) || !isWellFormed(head))
    throw new Error('The server’s answer can’t be read')
  return head
}

/** Not 101: no server is asked to change the protocol. */
const statusLine = /^HTTP\/1\.[01] (?!101)[1-9]\d\d( [\t -~\x80-\xff]*)?$/

/**
 * Whether all its readers find the same fields in it. One that the core overlooked could hide from a client that its
 * connection ends: it would ask there for a page of another site, and be answered by this server.
 */
export const isWellFormed = ({ fields }: Head): boolean =>
  fields.every((field) => fieldLine.test(field))

const fieldLine = /^[\w!#$%&'*+.^`|~-]+:[\t -~\x80-\xff]*$/

/** Gives the text before a mark, and passes the mark. */
export async function readUntil(socket: Socket, mark: string): Promise<string> {
  const bytes = await readStart(socket, (bytes) => {
    const end = bytes.indexOf(mark)
    if (end < 0 && bytes.length > longestHead) throw new Error('The headers have no end')
    return end < 0 ? end : end + mark.length
  })
  return bytes.toString('latin1', 0, bytes.length - mark.length)
}

const longestHead = 64 * 1024

/** The values of all fields of a name, which is given in lower case. */
export function valuesOf({ fields }: Head, name: string): string[] {
  return fields
    .filter((field) => nameOf(field) === name)
    .map((field) => field.slice(name.length + 1).replace(/^[\t ]+|[\t ]+$/g, ''))
}

const nameOf = (field: string) => field.slice(0, field.indexOf(':')).toLowerCase()

/** Leaves out what speaks of the connection between two neighbours, and ends ours with this exchange. */
export function writeHead(socket: Socket, head: Head): void {
  const named = valuesOf(head, 'connection')
    .join()
    .toLowerCase()
    .split(/[\t ,]+/)
  const fields = head.fields.filter((field) => {
    const name = nameOf(field)
    return !hopByHop.test(name) && (!named.includes(name) || indispensable.test(name))
  })
  socket.write([head.start, ...fields, 'Connection: close', '', ''].join('\r\n'), 'latin1')
}

const hopByHop = /^(connection|keep-alive|proxy-[a-z]+|te|upgrade)$/
/** Without these, the server would be asked for another page, or would take the body for a further request. */
const indispensable = /^(host|content-length|transfer-encoding)$/
