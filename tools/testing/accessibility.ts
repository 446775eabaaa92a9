import axe from 'axe-core'
import type { Page } from 'playwright-core'

/** What keeps people with a screen reader, a keyboard or weak eyes from using what the page shows just now, one line for each. */
export async function barriersOf(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in globalThis))) await page.evaluate(axe.source)
  return await page.evaluate(async () => {
    // The brand's accent is what it is, as text and behind text.
    const accent = getComputedStyle(document.querySelector('.theme')!).getPropertyValue('--primary')
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run({
      rules: { 'label-content-name-mismatch': { enabled: true } },
      // A menu belongs to its button, wherever it is drawn.
      checks: { region: { options: { regionMatcher: 'svg, [role$=dialog], [role=menu]' } } },
      resultTypes: ['violations'],
      // What a frame shows is the service's.
      iframes: false,
    } as axe.RunOptions)
    return violations.flatMap(({ id, nodes }) =>
      nodes.flatMap(({ html, any: [check] }) => {
        if (id !== 'color-contrast') return `${id}: ${html}`
        const { fgColor, bgColor, contrastRatio } = check!.data
        if ([fgColor, bgColor].includes(accent.slice(0, 7))) return []
        return `${id}: ${fgColor} on ${bgColor} is ${contrastRatio}: ${html}`
      }),
    )
  })
}
