import type { Page } from 'playwright-core'
import { build, type Rolldown } from 'vite'

/** Runs a module and its styles in an empty page, built as for the product. */
export async function loadPage(page: Page, input: string): Promise<void> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, rolldownOptions: { input, output: { codeSplitting: false } } },
  })) as Rolldown.RolldownOutput
  for (const file of output) {
    if (file.type === 'chunk') await page.addScriptTag({ content: file.code, type: 'module' })
    else if (typeof file.source === 'string') await page.addStyleTag({ content: file.source })
  }
}
