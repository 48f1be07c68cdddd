/*
 * Measures how fast the app is in Chromium against a real back office, and prints the figures
 * beside their aims. Packages and builds come first, since each office is started from dist/.
 * Every scenario then runs through `onDevice`, which gives it a fresh browser profile and passes
 * on the figures it returns. The tables are printed once all scenarios are done, and a missed aim
 * is only shown: no figure is checked against it. Offices and profiles share one temporary folder,
 * removed at the end.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { middle } from '../tests/bench/middle.mjs'
import { useApp } from '../tests/bench/useApp.mjs'
import { useSlowLine } from '../tests/bench/useSlowLine.mjs'
import { useVisit } from '../tests/bench/useVisit.mjs'
import { useWarehouse } from '../tests/bench/useWarehouse.mjs'
import { provideChromium } from './chromium.mjs'
import { installWhatIsMissing, root, tool } from './install.mjs'

const LOGIN = 'db=RovoSample&id=demo&pw=1234&cContactId=1&cEmployeeId=1&spltid=1&v=346&appId=1'

installWhatIsMissing()
const { build } = await import('./build.mjs')
build()
tool('vite/bin/vite.js', ['build', '--logLevel', 'warn', '--config', 'tests/bench/vite.config.ts'])

const folder = mkdtempSync(join(tmpdir(), 'rovo-bench-'))
const offices = []

/** The address of a back office for such a company. */
function openOffice(company) {
  // Port 0 lets the system pick a free port, so that two offices can run side by side; the address
  // is then read from what the office prints.
  const office = spawn(process.execPath, ['dist/office/main.js'], {
    cwd: root,
    env: { ...process.env, PORT: '0', COMPANY: company, DATA: join(folder, `office-${company}.sqlite`) },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  offices.push(office)
  // Whichever comes first settles it: the first output, which has to hold the address, or the
  // exit. The exit after the kill at the end therefore changes nothing.
  return new Promise((ready, failed) => {
    office.stdout.once('data', (greeting) => ready(/http:\S+/.exec(greeting)[0]))
    office.once('exit', () => failed(new Error('The back office did not start')))
  })
}
/**
 * The default address for devices; `firstLoad` and `storing` read it directly and ignore the
 * address they are handed.
 */
const url = await openOffice('large')

/**
 * Loaded only now: a static import would be resolved before the packages are installed, and fail
 * on a fresh checkout.
 */
const { chromium } = await import('playwright')
const executablePath = provideChromium()
const [PHONE, WIDE] = [{ width: 390, height: 844 }, { width: 1400, height: 900 }]

/**
 * A new device with its files on disk, as users have them: a private window keeps a database in another, slower way.
 */
async function onDevice(use, { viewport = PHONE, address = url, ...options } = {}) {
  const device = await chromium.launchPersistentContext(mkdtempSync(join(folder, 'device-')), {
    // Visits and orders ask where they are.
    executablePath, viewport, permissions: ['geolocation'], geolocation: { latitude: 47.4, longitude: 8.5 }, ...options,
  })
  try {
    // Without this `await` the browser would close while the scenario is still running.
    return await use(device.pages()[0], address)
  } finally {
    await device.close()
  }
}

/** The script that a new device loads before its first screen stands, as it travels; the SQLite engine aside. */
async function firstLoad(page) {
  // From a script's address to the promise of its compressed size, begun as soon as the request
  // has finished.
  const sizes = new Map()
  const isCounted = (url) => url.endsWith('.js') && !/databaseWorker|sqlite3/.test(url)
  const sizeOf = async (request) => gzipSync(await (await request.response()).body()).length
  page.on('requestfinished', (request) => {
    if (isCounted(request.url())) sizes.set(request.url(), sizeOf(request))
  })
  // Runs before the page's own scripts, so the observer can't miss the button. The list of
  // resources is taken at that moment, which leaves out whatever loads later.
  await page.addInitScript(() => {
    window.firstScreen = new Promise((resolve) => {
      new MutationObserver((_, observer) => {
        if (!document.querySelector('#btnWelNext')) return
        observer.disconnect()
        resolve(performance.getEntriesByType('resource').map(({ name }) => name))
      }).observe(document, { childList: true, subtree: true })
    })
  })
  await page.goto(url)
  const loaded = await page.evaluate(() => window.firstScreen)
  // A script's finish may be reported after the screen stands; a size still missing from the map
  // would make the sum NaN.
  await page.waitForLoadState('networkidle')
  // All of them, since none can be read once the browser is closed.
  await Promise.all(sizes.values())
  // With scripts of 60,000 and 20,000 bytes before the first screen and one of 30,000 after it,
  // the result is 80,000.
  const counted = await Promise.all(loaded.filter(isCounted).map((name) => sizes.get(name)))
  return counted.reduce((sum, size) => sum + size, 0)
}

async function storing(page) {
  await page.goto(`${url}/bench/index.html`)
  await page.waitForFunction(() => 'measure' in window)
  // The function runs in the page, where this module's constants don't exist, so the login goes
  // along as an argument.
  return page.evaluate((login) => window.measure(login), LOGIN)
}

// One after the other, so that the scenarios don't compete for the processor and spoil each
// other's times.
try {
  const bytes = await onDevice(firstLoad, { serviceWorkers: 'block' })
  const engine = await onDevice(storing)
  const app = await onDevice(useApp)
  const visit = await onDevice(useVisit)
  const picked = await onDevice(useWarehouse, { viewport: WIDE })
  const road = await onDevice(useSlowLine, { address: await openOffice('10000') })
  const megabytes = (bytes) => `${(bytes / 1e6).toFixed(1)} MB`
  // Rows per millisecond are thousands of rows per second: 50,000 rows in 400 ms give 125, shown
  // as "125,000 rows/s".
  const rate = (ms) => `${Math.round(engine.rows / ms).toLocaleString('en')},000 rows/s`
  // Where an aim is a ratio, it is the app's time divided by the bare engine's: 600 ms against 400
  // ms shows 1.50.
  console.table({
    'first load, compressed script': {
      app: `${(bytes / 1000).toFixed(0)} kB`, 'bare engine': '–', aim: 'under 100 kB',
    },
    'customers stored from a download': {
      app: rate(engine.stored), 'bare engine': rate(engine.bareStored),
      aim: `within 1.5 times: ${(engine.stored / engine.bareStored).toFixed(2)}`,
    },
    'page of customers on the screen': {
      app: `${app.search.toFixed(0)} ms`, 'bare engine': `${engine.bareQuery.toFixed(0)} ms`, aim: 'within 50 ms',
    },
    'search among 20,000 products': {
      app: `${app.productSearch.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 100 ms',
    },
    'addresses of 50,000 customers': {
      app: `${app.addresses.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 500 ms',
    },
    'scan to the line of an order': { app: `${app.scan.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 150 ms' },
    'scan to one of 500 lines to pick': { app: `${picked.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 50 ms' },
    'list of a store visit': { app: `${visit.list.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 200 ms' },
    'survey of a store visit': { app: `${visit.survey.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 200 ms' },
    'scan of 2,000 products': { app: `${visit.scan.opened.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 300 ms' },
    'barcode to its product on the shelf': {
      app: `${visit.scan.marked.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 150 ms',
    },
    'counter of racks with 10,000 lines': {
      app: `${middle(engine.counted).toFixed(0)} ms`, 'bare engine': '–', aim: 'within 50 ms',
    },
    'inventory report, 300,000 entries': {
      app: `${engine.reported.toFixed(0)} ms`, 'bare engine': `${engine.bareCounted.toFixed(0)} ms to count as many`,
      aim: `within 6 times: ${(engine.reported / engine.bareCounted).toFixed(1)}`,
    },
    'list of 5,000 tasks': { app: `${visit.tasks.list.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 100 ms' },
    'search among 5,000 tasks': {
      app: `${visit.tasks.search.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 100 ms',
    },
    'payment on 100 invoices stored': { app: `${engine.paid.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 100 ms' },
    '300 lines ready to print': { app: `${engine.printed.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 300 ms' },
    'sheet of 60 products': { app: `${app.sheet.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 150 ms' },
    'next picture': { app: `${app.picture.toFixed(0)} ms`, 'bare engine': '–', aim: 'within 100 ms' },
    'start to home menu': {
      app: `${app.start.toFixed(0)} ms`, 'bare engine': `${engine.bareOpened.toFixed(0)} ms to open`,
      aim: 'within 300 ms',
    },
    'first synchronisation': {
      app: `${(app.synchronised / 1000).toFixed(1)} s`, 'bare engine': '–', aim: 'under 15 s',
    },
    'heap of the page after 300 screens': {
      app: megabytes(app.heap.after300), 'bare engine': '–', aim: `as after 10: ${megabytes(app.heap.after10)}`,
    },
  })
  const slowing = app.slow.slowing.toFixed(1)
  console.log(
    `A slow phone, the first time after a start: the page runs ${slowing} times slower, the database as fast as here.`,
  )
  // The space in 'aim ' keeps two columns of that title apart, as an object can't hold the same
  // key twice.
  console.table(Object.fromEntries(Object.entries(app.slow.taps).map(([tap, { reaction, there }]) => [
    tap, {
      'first reaction': `${reaction.toFixed(0)} ms`, 'aim ': 'within 100 ms', stands: `${there.toFixed(0)} ms`,
      aim: 'within 300 ms',
    },
  ])))
  console.log('A slow line: 1.6 Mbit/s, 10,000 customers, and a tunnel of 6 s in the middle.')
  const seconds = (ms) => `${(ms / 1000).toFixed(1)} s`
  console.table({
    'first screen of a new device': { app: seconds(road.firstScreen), aim: 'within 10 s' },
    'first synchronisation, complete': { app: seconds(road.synchronised), aim: 'within 60 s' },
  })
} finally {
  // Also reached when a scenario throws. A running office would keep this process alive, and has
  // its database in the folder that goes next.
  for (const office of offices) office.kill()
  rmSync(folder, { recursive: true, force: true })
}
