import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [react()],
  build: {
    target: 'es2024',
    // The first that know light-dark(): its replacement for older ones does not see the scheme of our themes.
    cssTarget: ['chrome123', 'firefox120', 'safari17.5'],
    modulePreload: { polyfill: false },
    // The page comes from this machine: a large file costs nothing to fetch.
    chunkSizeWarningLimit: 10_000,
    // What the start needs comes as one script and one style sheet, whichever later pages share it.
    rolldownOptions: {
      output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
    },
  },
})
