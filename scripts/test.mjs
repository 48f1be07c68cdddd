import { existsSync, readFileSync, rmSync } from 'node:fs'
import { provideChromium } from './chromium.mjs'
import { installWhatIsMissing, root, tool } from './install.mjs'
import { provideSafari } from './safari.mjs'

function step(title, work) {
  console.log(`\n— ${title}`)
  const start = Date.now()
  work()
  console.log(`  ${((Date.now() - start) / 1000).toFixed(1)} s`)
}

installWhatIsMissing()
process.env.CHROMIUM_PATH = provideChromium()
provideSafari()
const { build } = await import('./build.mjs')

step('Types', () => tool('typescript/bin/tsc', ['-p', '.']))
step('Lint and import cycles', () => tool('oxlint/bin/oxlint', ['--deny-warnings']))
step('Build', build)
// All at once: the days in a browser mostly wait, while the other tests keep the processor busy.
const report = `${root}/dist/tests.json`
rmSync(report, { force: true })
process.on('exit', () => {
  if (!existsSync(report)) return
  const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(report, 'utf8'))
  console.log(`\n${numPassedTests} passed, ${numFailedTests} failed, ${numPendingTests} skipped`)
})
step('Tests', () => tool('vitest/vitest.mjs', [
  'run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`,
]))
