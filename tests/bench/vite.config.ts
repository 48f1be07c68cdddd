import { defineConfig } from 'vite'
import solid from 'vite-plugin-solid'

/** The benchmark's own page, beside the built app, so that both use the browser's files in the same way. */
export default defineConfig({
  root: 'tests/bench',
  base: './',
  publicDir: false,
  plugins: [solid()],
  worker: { format: 'es' },
  build: { outDir: '../../dist/app/bench', emptyOutDir: true, target: 'chrome120' },
})
