// A third of the core's start would go to these, while the browser needs the processor for the page.

import { createRequire } from 'node:module'
import type * as Yaml from 'yaml'

const require = createRequire(import.meta.url)

export const yaml = (): typeof Yaml => require('yaml')
export const tls = () => process.getBuiltinModule('node:tls')

/** So that no configuration and no connection waits for them. */
export function loadLibraries(): void {
  yaml()
  tls()
}
