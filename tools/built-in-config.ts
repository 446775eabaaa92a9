import { resolve } from 'node:path'

/** The platform configuration that is built into the page. Tests replace it by that of the played service. */
export const builtInConfigFile = (): string =>
  resolve(process.env.TORVANE_BUILT_IN_CONFIG ?? 'app/platform/config/built-in.json')

/** For Vite's `resolve.alias`: lets `built-in.ts` import that file. */
export const builtInConfigAlias = () => [
  { find: /^\.\/built-in\.json/, replacement: builtInConfigFile() },
]
