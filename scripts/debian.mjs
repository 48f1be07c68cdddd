import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** In seconds, for whoever else is installing something. */
const PATIENCE = 120

const canRun = (file) => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Where the PATH leads to a program of one of these names. */
export function findProgram(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(canRun)
}

const apt = (...args) =>
  execFileSync('apt-get', ['-qq', '-o', `DPkg::Lock::Timeout=${PATIENCE}`, ...args], {
    stdio: ['ignore', 'ignore', 'pipe'], encoding: 'utf8',
  })

/** Its lists have a lock of their own, for which it doesn't wait. */
function readLists() {
  for (let second = 0; ; second++) {
    try {
      return apt('update')
    } catch (failure) {
      if (second === PATIENCE || !/lock/i.test(failure.stderr)) throw failure
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1000)
    }
  }
}

/** Tells whether Debian's packages are there now: only its administrator may install them. */
export function installPackages(title, packages, ...options) {
  if (process.getuid?.() !== 0 || !canRun('/usr/bin/apt-get')) return false
  console.log(`Installing ${title} …`)
  try {
    readLists()
    apt('install', '-y', ...options, ...packages)
    return true
  } catch (failure) {
    console.error(failure.stderr || failure.message)
    return false
  }
}
