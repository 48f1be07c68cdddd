import { playwright } from '@vitest/browser-playwright'
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import type { Plugin } from 'vite'
import solid from 'vite-plugin-solid'
import { defineConfig } from 'vitest/config'
import { findChromium, withoutAddressBar } from './scripts/chromium.mjs'
import { editions } from './src/framework/environment.ts'

const SERVICE_WORKER = 'sw.js'
/** For a test that hangs; how fast things are is the benchmark's affair, and machines are shared. */
const PATIENCE = 120_000
/** On a busy machine the build would warn of its own slowness. */
const checks = { bundlerTimings: false }

/** Everything under `public`, in its folders as well. */
const publicFiles = (): string[] =>
  readdirSync('public', { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative('public', join(entry.parentPath, entry.name)).replaceAll('\\', '/'))

/** On a phone's home screen each edition is an app of its own: with the first one's manifest, all would open as the first. */
function manifests(): Plugin {
  return {
    name: 'manifests',
    apply: 'build',
    generateBundle() {
      const usual = JSON.parse(readFileSync('public/manifest.webmanifest', 'utf8')) as object
      for (const { appId, appName: name } of editions.slice(1)) {
        const start = `./?edition=${appId}`
        const source = JSON.stringify({ ...usual, id: start, start_url: start, name, short_name: name })
        this.emitFile({ type: 'asset', fileName: `manifest-${appId}.webmanifest`, source })
      }
    },
  }
}

/** Tells the service worker which files make up this build, so that it can keep all of them. */
function keptFiles(): Plugin {
  return {
    name: 'kept-files',
    apply: 'build',
    enforce: 'post',
    generateBundle(_, bundle) {
      const worker = bundle[SERVICE_WORKER]
      if (worker?.type !== 'chunk') return
      const built = Object.values(bundle).filter((file) => file !== worker && !file.fileName.endsWith('.map'))
      const hash = createHash('sha256')
      for (const file of built) hash.update(file.fileName).update(file.type === 'chunk' ? file.code : file.source)
      for (const name of publicFiles()) hash.update(readFileSync(`public/${name}`))
      const files = [...built.map((file) => file.fileName), ...publicFiles()]
      worker.code = worker.code
        .replaceAll('__FILES__', JSON.stringify(files.filter((name) => name !== 'index.html')))
        .replace('__BUILD__', JSON.stringify(hash.digest('hex').slice(0, 12)))
    },
  }
}

/**
 * What is needed together is one file. Left to itself the bundler makes many of it, and on a slow phone each takes its
 * time. An earlier group keeps what a later one needs as well, so that a first load holds nothing of the usual
 * screens (`loadAhead.ts`).
 */
const files = [
  { name: 'start', tags: ['$initial' as const], test: /^(?!.*serviceWorker)/ },
  { name: 'welcome', test: /frmWelcome\.tsx$/ },
  { name: 'commands', test: /src[\\/]commands\.ts$/ },
  { name: 'pending', test: /sync[\\/]uploads[\\/]index\.ts$/ },
  { name: 'usual', test: /frm(Customers|Order|EditAll|Products|CustomerDetail|ProductDetail|LineEditor)\.tsx$/ },
]

export default defineConfig({
  // Delegated events need a window as soon as a component's module loads; the data tests have none.
  plugins: [solid({ solid: { delegateEvents: false } }), manifests(), keptFiles()],
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'], include: ['leaflet'] },
  worker: { format: 'es', rollupOptions: { checks } },
  build: {
    // Without it, the CSS minifier breaks `light-dark()`.
    target: ['chrome120', 'safari17.4'],
    // Both browsers preload modules by themselves.
    modulePreload: { polyfill: false },
    outDir: 'dist/app',
    emptyOutDir: true,
    // What writes PDFs is larger than usual, and loads with the first of them.
    chunkSizeWarningLimit: 700,
    rollupOptions: {
      checks,
      input: { index: 'index.html', sw: 'src/serviceWorker.ts' },
      output: {
        entryFileNames: ({ name }) => (name === 'sw' ? SERVICE_WORKER : 'assets/[name]-[hash].js'),
        codeSplitting: { groups: files },
      },
    },
  },
  test: {
    // Many tests let something fail, and the app logs it.
    silent: 'passed-only',
    projects: [
      {
        extends: true,
        resolve: { conditions: ['development', 'browser'] },
        test: { name: 'data', environment: 'node', include: ['{src,backoffice}/**/*.test.ts'], testTimeout: PATIENCE, hookTimeout: PATIENCE, setupFiles: ['src/testing/patience.ts'], server: { deps: { inline: [/solid-js/] } } },
      },
      {
        extends: true,
        test: {
          name: 'components',
          include: ['src/**/*.test.tsx'],
          setupFiles: ['src/testing/patience.ts'],
          testTimeout: PATIENCE,
          hookTimeout: PATIENCE,
          expect: { poll: { timeout: PATIENCE / 2 } },
          browser: {
            // A busy machine may take long to open the browser.
            connectTimeout: 3 * PATIENCE,
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium(), args: [withoutAddressBar] } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          // Projects begin in the order of their names: the days in a browser, which mostly wait, come first.
          name: 'app',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          testTimeout: 2 * PATIENCE,
          hookTimeout: 2 * PATIENCE,
          expect: { poll: { timeout: PATIENCE } },
        },
      },
    ],
  },
})
