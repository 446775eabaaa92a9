import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin } from 'vite'
import { builtInConfigAlias } from './tools/built-in-config.ts'

/**
 * What the start needs comes as one style sheet and three scripts, which a browser reads side by side. Further ones
 * cost more to fetch than they save. Each takes what it imports and no earlier one has.
 * Only the last may have styles, or their order would change.
 */
const groups = [
  { name: 'head-start', test: /\/app\/start\/head-start\.ts$/ },
  { name: 'libraries', test: /node_modules/ },
  { name: 'start' },
].map((group) => ({ ...group, tags: ['$initial' as const] }))

/** Loads the scripts before the entry. Each runs as soon as it has loaded, without waiting for the others. */
const runAtOnce: Plugin = {
  name: 'run-at-once',
  transformIndexHtml: (html) =>
    html.replace(
      /(<script .+?<\/script>)((?:\s*<link rel="modulepreload".+?>)+)/,
      (_, entry: string, links: string) => {
        const scripts = links.replace(
          /<link .+?href=(".+?")>/g,
          '<script type="module" async src=$1></script>',
        )
        return scripts + entry
      },
    ),
}

/** Pages are fetched when the app is idle. With this hint Chromium compiles them then, and not at the first press. */
const compileAhead: Plugin = {
  name: 'compile-ahead',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      for (const file of Object.values(files)) {
        if (file.type !== 'chunk' || file.isEntry || groups.some(({ name }) => name === file.name))
          continue
        file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
}

export default defineConfig({
  plugins: [react(), runAtOnce, compileAhead],
  resolve: { alias: builtInConfigAlias() },
  build: {
    target: 'es2024',
    // The first browsers with light-dark(): the fallback for older ones ignores the colour scheme of our themes.
    cssTarget: ['chrome123', 'firefox120', 'safari17.5'],
    modulePreload: { polyfill: false },
    // The page comes from this machine: a large file costs nothing to fetch.
    chunkSizeWarningLimit: 10_000,
    rolldownOptions: { output: { codeSplitting: { groups } } },
  },
})
