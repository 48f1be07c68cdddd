import { readFileSync } from 'node:fs'
import { provideChromium } from './chromium.mjs'
import { installWhatIsMissing, root, tool } from './install.mjs'

const results = []

function step(title, work) {
  console.log(`\n— ${title}`)
  const start = Date.now()
  work()
  console.log(`  ${((Date.now() - start) / 1000).toFixed(1)} s`)
}

function vitest(...projects) {
  const file = `dist/${projects.join('-')}.json`
  const chosen = projects.flatMap((project) => ['--project', project])
  tool('vitest/vitest.mjs', ['run', ...chosen, '--reporter=default', '--reporter=json', `--outputFile.json=${file}`])
  results.push(JSON.parse(readFileSync(`${root}/${file}`, 'utf8')))
}

installWhatIsMissing()
process.env.CHROMIUM_PATH = provideChromium()
const { build } = await import('./build.mjs')

step('Types', () => tool('typescript/bin/tsc', ['-p', '.']))
step('Lint and import cycles', () => tool('oxlint/bin/oxlint', ['--deny-warnings']))
step('Build', build)
step('Data and components', () => vitest('data', 'components'))
step('From the first start to the road', () => vitest('road'))

const sum = (key) => results.reduce((total, result) => total + result[key], 0)
console.log(`\n${sum('numPassedTests')} passed, ${sum('numFailedTests')} failed`)
