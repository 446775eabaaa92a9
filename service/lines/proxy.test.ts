import { once } from 'node:events'
import { request } from 'node:http'
import { expect, test } from 'vitest'
import { listen } from '../listen.ts'
import { createLineProxy } from './proxy.ts'

test('refuses the address of a target that can be none, and goes on', async () => {
  await using cleanUp = new AsyncDisposableStack()
  const port = await listen(createLineProxy([], ''), cleanUp)
  for (const path of ['a^b:443', 'home.test:99999']) {
    const asked = request({ port, method: 'CONNECT', path }).end()
    const [answer] = await once(asked, 'connect')
    expect(answer.statusCode).toBe(400)
  }
})
