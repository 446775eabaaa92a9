import { once } from 'node:events'
import { request } from 'node:https'
import { text } from 'node:stream/consumers'
import { testCleanUp } from '../../host/testing/test-device.ts'
import { seedEmail } from '../accounts.ts'
import { startService } from '../service.ts'
import document from './platform.json' with { type: 'json' }

/** The service by itself, until it is stopped or the running test has finished, and a way to ask it as an app does. */
export async function testService(file?: string) {
  const cleanUp = testCleanUp()
  const stop = () => cleanUp.disposeAsync()
  const printed: string[] = []
  const print = (line: string) => void printed.push(line)
  const service = await startService(document, cleanUp, { file, print })
  const host = new URL(service.origins.api).host
  const { port, root: ca } = service.localOrigins.get(host)!

  /**
   * Sends a request such as "GET user/order/check?trade_no=1": a text as it is, an object as JSON. Returns the
   * envelope.
   */
  const ask = async (operation: string, data: object | string = {}, session = '') => {
    const [method, path] = operation.split(' ')
    const headers = { host, authorization: session }
    const asking = request({
      host: '127.0.0.1',
      port,
      ca,
      method,
      path: `/api/v1/${path}`,
      headers,
    })
    const body = typeof data === 'string' ? data : JSON.stringify(data)
    const [answer] = await once(asking.end(method === 'POST' ? body : undefined), 'response')
    return { status: answer.statusCode, ...JSON.parse(await text(answer)) }
  }
  /** Signs an account such as "demo" in, and returns the function that sends its requests. */
  const signIn = (name: string) => {
    const account = service.accounts.get(name.includes('@') ? name : seedEmail(name))
    const { auth_data } = service.accounts.signIn(account, { installation_id: 'test' })
    return (operation: string, data?: object) => ask(operation, data, auth_data)
  }
  return { ...service, printed, ask, signIn, stop }
}
