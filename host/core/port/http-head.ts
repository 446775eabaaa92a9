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

/**
 * Fails on one that a client might read in another way: it could then keep the connection, ask there for a page of
 * another site, and be answered by this server.
 */
export async function readAnswerHead(socket: Socket): Promise<Head> {
  const head = await readHead(socket)
  const isPlain = statusLine.test(head.start) && !head.fields.some((field) => /[\r\n]/.test(field))
  if (!isPlain) throw new Error('The server’s answer can’t be read')
  return head
}

/** Not 101: no server is asked to change the protocol. */
const statusLine = /^HTTP\/1\.\d +(?!101)[1-9]\d\d( [^\r\n]*)?$/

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
    .filter((field) => field[name.length] === ':' && field.toLowerCase().startsWith(name))
    .map((field) => field.slice(name.length + 1).trim())
}

/** Leaves out what speaks of the connection between two neighbours, and ends ours with this exchange. */
export function writeHead(socket: Socket, head: Head): void {
  const fields = head.fields.filter((field) => !betweenNeighbours.test(field))
  if (!isInterim(head)) fields.push('Connection: close')
  socket.write([head.start, ...fields, '', ''].join('\r\n'), 'latin1')
}

/** Whether it is an answer after which the real one follows, such as "100 Continue". */
export const isInterim = ({ start }: Head): boolean => /^HTTP\/1\.\d +1/.test(start)

const betweenNeighbours = /^\s*(connection|keep-alive|proxy-[a-z]+|te|upgrade)\s*:/i
