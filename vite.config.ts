import { playwright } from '@vitest/browser-playwright'
import solid from 'vite-plugin-solid'
import { defineConfig } from 'vitest/config'

// The database worker shares its memory with nothing, but the engine's files must keep their names' extensions.
const sqlite = { optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] } }
const chromium = process.env.CHROMIUM_PATH || undefined

export default defineConfig({
  plugins: [solid()],
  ...sqlite,
  build: { target: ['chrome120', 'safari17.4'], outDir: 'dist/app', emptyOutDir: true },
  worker: { format: 'es' },
  test: {
    projects: [
      {
        extends: true,
        test: { name: 'data', environment: 'node', include: ['{src,backoffice}/**/*.test.ts'], server: { deps: { inline: [/solid-js/] } } },
        resolve: { conditions: ['development', 'browser'] },
      },
      {
        extends: true,
        test: {
          name: 'components',
          include: ['src/**/*.test.tsx'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: chromium } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
})
