/*
 * Bundles backoffice/main.ts for Node 20 into dist/office, emptying that folder first.
 */
import { defineConfig } from 'vite'

export default defineConfig({
  publicDir: false,
  build: { ssr: 'backoffice/main.ts', outDir: 'dist/office', emptyOutDir: true, target: 'node20' },
})
