import type { RequestListener } from 'node:http'
import type { Locator } from 'playwright-core'
import type { LocalOrigin } from '../../../host/http/connections.ts'
import { testCleanUp } from '../../../host/testing/test-device.ts'
import { serveHosts } from '../../../service/http/serve-hosts.ts'
import type { Service } from '../../../service/service.ts'
import { walk } from '../../../tools/testing/walk.ts'

export const website = 'https://www.torvane.example'

/** Walks to the terms of service: those of the played website, or of one that answers so. */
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
    /** The test's pointer misses in a frame that is scaled, and a key's release hangs when its frame has gone. */
    async strike(this: void, element: Locator, key = 'Enter') {
      await element.focus()
      await page.keyboard.up(key) // Of the time before.
      await page.keyboard.down(key)
    },
  }
}
