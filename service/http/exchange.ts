import type { IncomingMessage } from 'node:http'
import { Refusal } from '../programme.ts'

/** Refuses one that is too large, once it has all arrived: a client that is still sending would not hear it. */
export async function readBody(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = []
  let length = 0
  try {
    for await (const part of request as AsyncIterable<Buffer>) {
      length += part.length
      if (length <= longestBody) parts.push(part)
    }
  } catch {
    throw badRequest('The request broke off.')
  }
  if (length > longestBody) throw badRequest('The request is too large.')
  return Buffer.concat(parts).toString()
}

/** In bytes: enough for a picture. */
const longestBody = 4 * 2 ** 20

export const badRequest = (message: string) => new Refusal(400, 'BAD_REQUEST', message)

/** Any other failure is a fault of the service itself. */
export function toRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error
  console.error(error)
  return new Refusal(500, 'FAILED', 'The service has failed.')
}
