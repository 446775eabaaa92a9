import type { Page } from 'playwright-core'
import { build, type Rolldown } from 'vite'

/** Runs a module and its styles in an empty page. */
export async function loadPage(page: Page, input: string): Promise<void> {
  for (const file of await buildModule(input)) {
    if (file.type === 'chunk') await page.addScriptTag({ content: file.code, type: 'module' })
    else if (typeof file.source === 'string') await page.addStyleTag({ content: file.source })
  }
}

/** Builds a module as for production. Returns one script, and then the other files. */
export async function buildModule(input: string): Promise<Rolldown.RolldownOutput['output']> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, rolldownOptions: { input, output: { codeSplitting: false } } },
  })) as Rolldown.RolldownOutput
  return output
}
