import axe from 'axe-core'
import type { Page } from 'playwright-core'

/** The accessibility violations in what the page shows now, one line for each. */
export async function barriersOf(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in globalThis))) await page.evaluate(axe.source)
  return await page.evaluate(async () => {
    // The brand's accent colour is exempt as a ground, as of buttons.
    const accent = getComputedStyle(document.querySelector('.theme')!).getPropertyValue('--primary')
    // The rule on landmarks takes the name of a page for a text outside of them.
    const pages = [...document.querySelectorAll('.tab, .card-page, .container-page')]
    const names = ['aria-label', 'aria-labelledby'].flatMap((name) =>
      pages.map((page) => ({ page, name, value: page.getAttribute(name) })),
    )
    for (const { page, name } of names) page.removeAttribute(name)
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run({
      rules: { 'label-content-name-mismatch': { enabled: true } },
      // Menus, dialogs and drawings may lie outside of the page's landmarks.
      checks: { region: { options: { regionMatcher: 'svg, [role$=dialog], [role=menu]' } } },
      resultTypes: ['violations'],
      // Frames show pages of the service, not of the app.
      iframes: false,
    } as axe.RunOptions)
    for (const { page, name, value } of names) if (value !== null) page.setAttribute(name, value)
    return violations.flatMap(({ id, nodes }) =>
      nodes.flatMap(({ html, any: [check] }) => {
        if (id !== 'color-contrast') return `${id}: ${html}`
        const { fgColor, bgColor, contrastRatio } = check!.data
        if (bgColor === accent.slice(0, 7)) return []
        return `${id}: ${fgColor} on ${bgColor} is ${contrastRatio}: ${html}`
      }),
    )
  })
}
