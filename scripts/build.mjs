import { tool } from './install.mjs'

/** The app for browsers and the back office for Node, both into dist/. */
export function build() {
  tool('vite/bin/vite.js', ['build', '--logLevel', 'warn'])
  tool('vite/bin/vite.js', ['build', '--logLevel', 'warn', '--config', 'backoffice/vite.config.ts'])
}
