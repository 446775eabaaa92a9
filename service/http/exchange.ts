import type { IncomingMessage } from 'node:http'
import { Refusal } from '../programme.ts'

/** Refuses a body that is too large only after it has arrived: a client that is still sending doesn't read answers. */
export async function readBody(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = []
  let length = 0
  try {
    for await (const part of request as AsyncIterable<Buffer>) {
      length += part.length
      if (length <= maxBodyBytes) parts.push(part)
    }
  } catch {
    throw badRequest('The request broke off.')
  }
  if (length > maxBodyBytes) throw badRequest('The request is too large.')
  return Buffer.concat(parts).toString()
}

/** Enough for a picture in the chat. */
const maxBodyBytes = 4 * 2 ** 20

export const badRequest = (message: string) => new Refusal(400, 'BAD_REQUEST', message)

/** Turns an unexpected error into a refusal with status 500. */
export function toRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error
  console.error(error)
  return new Refusal(500, 'FAILED', 'The service has failed.')
}
