// Loaded late: these would take a third of the core's start, while the browser needs the processor for the page.

import { createRequire } from 'node:module'
import type * as Yaml from 'yaml'

const require = createRequire(import.meta.url)

export const yaml = (): typeof Yaml => require('yaml')
export const tls = () => process.getBuiltinModule('node:tls')

/** Loads the libraries ahead, so that no configuration and no connection waits for them. */
export function loadLibraries(): void {
  yaml()
  tls()
}
