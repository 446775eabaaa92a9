import { resolve } from 'node:path'

/** The platform configuration that is built into the page. Tests name the played service's, and so pass with any. */
export const builtInConfigFile = (): string =>
  resolve(process.env.TORVANE_BUILT_IN_CONFIG ?? 'app/platform/config/built-in.json')

/** For Vite's `resolve.alias`: lets `built-in.ts` import that file. */
export const builtInConfigAlias = () => [
  { find: /^\.\/built-in\.json/, replacement: builtInConfigFile() },
]
