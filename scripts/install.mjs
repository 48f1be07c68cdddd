import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const windows = process.platform === 'win32'

/** Runs a program with its output on the screen; ends this one when it fails. */
export function run(program, args, env = {}) {
  try {
    execFileSync(program, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env }, shell: windows })
  } catch (failure) {
    process.exit(failure.status || 1)
  }
}

/** A tool of the project's packages, started without a shell between. */
export const tool = (path, args, env) => run(process.execPath, [`node_modules/${path}`, ...args], env)

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return
  console.error(`This needs Node 20.19, 22.12 or later; here is ${process.versions.node}.`)
  process.exit(1)
}

/** The packages are there when the last install finished after the list of packages was last changed. */
export function installWhatIsMissing() {
  checkNode()
  const done = `${root}/node_modules/.package-lock.json`
  const lock = `${root}/package-lock.json`
  if (existsSync(done) && statSync(done).mtimeMs >= statSync(lock).mtimeMs) return
  if (existsSync(done) && sameVersions(done, lock)) return
  console.log('Installing packages …')
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
}

/** A fresh checkout of the same packages only has newer dates. */
function sameVersions(done, lock) {
  const versions = (file) =>
    Object
      .entries(JSON.parse(readFileSync(file, 'utf8')).packages)
      .filter(([name]) => name)
      .map(([name, { version }]) => `${name}@${version}`)
  const installed = new Set(versions(done))
  const optional = JSON.parse(readFileSync(lock, 'utf8')).packages
  return versions(lock).every((entry) =>
    installed.has(entry) || optional[entry.slice(0, entry.lastIndexOf('@'))].optional)
}
