import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [react()],
  build: {
    target: 'es2024',
    modulePreload: { polyfill: false },
    // The page comes from this machine: a large file costs nothing to fetch.
    chunkSizeWarningLimit: 10_000,
  },
})
