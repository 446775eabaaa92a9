import type { RequestListener } from 'node:http'
import type { Locator } from 'playwright-core'
import type { LocalOrigin } from '../../../host/http/connections.ts'
import { testCleanUp } from '../../../host/testing/test-device.ts'
import { serveHosts } from '../../../service/http/serve-hosts.ts'
import type { Service } from '../../../service/service.ts'
import { walk } from '../../../tools/testing/walk.ts'

export const website = 'https://www.torvane.example'

/** Opens the terms of service, from the played website or from a listener in its place. */
export async function openTerms(answer?: RequestListener) {
  const cleanUp = testCleanUp()
  const prepare = async (service: Service) => {
    if (!answer) return
    const hosts = service.localOrigins as Map<string, LocalOrigin>
    for (const host of await serveHosts([new URL(website).host], answer, cleanUp))
      hosts.set(...host)
  }
  const walked = await walk({ prepare })
  const { app, page } = walked
  await app.press('Sign in')
  await app.press('Create account')
  await app.press('Terms of service')
  return {
    ...walked,
    frame: page.frameLocator('iframe'),
    /**
     * Presses a key, because the test's pointer misses in a scaled frame. The key isn't released, which would hang if
     * the frame disappears.
     */
    async strike(this: void, element: Locator, key = 'Enter') {
      await element.focus()
      await page.keyboard.up(key) // Held since the last call.
      await page.keyboard.down(key)
    },
  }
}
