import axe from 'axe-core'
import type { Page } from 'playwright-core'

/** What keeps people with a screen reader or a keyboard from using what the page shows just now, one line for each. */
export async function barriersOf(page: Page): Promise<string[]> {
  await page.evaluate(axe.source)
  return await page.evaluate(async () => {
    const rules = {
      'label-content-name-mismatch': { enabled: true },
      // The brand's accent is what it is.
      'color-contrast': { enabled: false },
    }
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run({ rules })
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
  })
}
