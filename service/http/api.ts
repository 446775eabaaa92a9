import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Offers } from '../offers.ts'
import { Envelope, Refusal, type SentFields } from '../programme.ts'
import { badRequest, readBody, toRefusal } from './exchange.ts'
import type { Mishaps } from './mishaps.ts'

export const apiPrefix = '/api/v1/'

/** Answers a request for an operation, whatever goes wrong. */
export async function answerOperation(
  offers: Offers,
  mishaps: Mishaps,
  { pathname, searchParams: query }: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const path = pathname.slice(apiPrefix.length)
  const name = `${request.method} ${path}`
  const findSession = () => offers.world.accounts.sessionOf(request.headers.authorization)
  try {
    const operation = offers.operations.get(name)
    if (!operation) throw new Refusal(404, 'NOT_FOUND', 'There is no such operation.')
    const data = request.method === 'POST' ? parse(await readBody(request)) : {}
    const operate = () => {
      if (path.startsWith('user/')) findSession() // Refuses an expired session even where the operation ignores it.
      return answerWith(
        operation({
          data,
          query,
          get session() {
            return findSession()
          },
        }),
      )
    }
    const send = await mishaps.pass(name, () => offers.run(operate))
    send(response)
  } catch (error) {
    const { status, code, message, details } = toRefusal(error)
    envelope(status, { code, message, ...details })(response)
  }
}

function parse(body: string): SentFields {
  try {
    const data = JSON.parse(body)
    if (data?.constructor === Object) return data
  } catch {
    // Invalid JSON is refused below, like JSON that is no object.
  }
  throw badRequest('The request is no JSON object.')
}

function answerWith(result: unknown) {
  if (result instanceof Uint8Array) return (response: ServerResponse) => void response.end(result)
  return envelope(200, result instanceof Envelope ? result.fields : { data: result })
}

/** Serialised at once, so that an answer that a test holds back shows the state at the time of the request. */
function envelope(status: number, fields: object) {
  const text = JSON.stringify(fields)
  return (response: ServerResponse) =>
    void response.writeHead(status, { 'content-type': 'application/json' }).end(text)
}
