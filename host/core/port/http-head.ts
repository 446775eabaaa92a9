import type { Socket } from 'node:net'
import { readStart } from './read-start.ts'

/** The first line and the headers of a request or an answer. */
export interface Head {
  start: string
  /** The headers as they were written: "Name: value". */
  fields: string[]
}

/** Reads the head of a request. Throws when it has no end. */
export async function readHead(socket: Socket): Promise<Head> {
  const text = await readUntil(socket, '\r\n\r\n')
  const [start = '', ...fields] = text.slice(0, -4).split('\r\n')
  return { start, fields }
}

/**
 * Reads the head of an answer as tolerantly as browsers do, and returns one that all clients parse alike. Else some
 * could miss that the connection ends, and send their next request, maybe one for another site, to this server.
 */
export async function readAnswerHead(socket: Socket): Promise<Head> {
  const [start = '', ...lines] = (await readUntil(socket, '\n\r\n', '\n\n'))
    // Replaces folded lines, and characters that some parsers take for the end of a line or a text.
    .replace(/\r?\n[\t ]+|\r(?!\n)|[^\t\r\n -~\x80-\xff]/g, ' ')
    .trimStart()
    .split(/\r?\n/)
  const [, version = '1.0', status, reason = ''] = statusLine.exec(start) ?? []
  // No server is asked to change the protocol.
  if (!status || status === '101') throw new Error('The server’s answer can’t be read')
  const fields = lines.map((line) => line.replace(/^([^\t :]+)[\t ]+:/, '$1:')).filter(isField)
  return { start: `HTTP/${version} ${status}${reason}`, fields }
}

/** Matches a status line. Internet radio has "ICY" in place of the HTTP version. */
const statusLine = /^(?:HTTP\/(1\.[01])|ICY)[\t ]+([1-9]\d\d)(?!\S)(.*)/

/** Whether all parsers find the same headers in it. */
export const isWellFormed = ({ fields }: Head): boolean => fields.every(isField)

const isField = (line: string) => /^[\w!#$%&'*+.^`|~-]+:[\t -~\x80-\xff]*$/.test(line)

/** Returns the text up to and including the first of some marks. */
async function readUntil(socket: Socket, ...marks: string[]): Promise<string> {
  const bytes = await readStart(socket, (bytes) => {
    const end = Math.min(...marks.map((mark) => endOf(mark, bytes)))
    if (end < Infinity) return end
    if (bytes.length > maxHeadBytes) throw new Error('The headers have no end')
    return -1
  })
  return bytes.toString('latin1')
}

function endOf(mark: string, bytes: Buffer): number {
  const at = bytes.indexOf(mark)
  return at < 0 ? Infinity : at + mark.length
}

export const maxHeadBytes = 64 * 1024

/** The values of all headers with a name, which is given in lower case. */
export function valuesOf({ fields }: Head, name: string): string[] {
  return fields
    .filter((field) => nameOf(field) === name)
    .map((field) => field.slice(name.length + 1).replace(/^[\t ]+|[\t ]+$/g, ''))
}

const nameOf = (field: string) => field.slice(0, field.indexOf(':')).toLowerCase()

/** Sends a head without its hop-by-hop headers, and with "Connection: close". */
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
/** Kept even if "Connection" names them, or the server would answer for another site or take the body for a request. */
const indispensable = /^(host|content-length|transfer-encoding)$/
