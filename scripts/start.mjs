import { installWhatIsMissing, run } from './install.mjs'

installWhatIsMissing()
const { build } = await import('./build.mjs')
console.log('Building …')
build()
run(process.execPath, ['dist/office/main.js'])
