/*
 * Starts the office from environment variables, prints where to find it and how to log in, and
 * stops it on SIGINT or SIGTERM.
 */
import { resolve } from 'node:path'
import { config } from '../src/config'
import { startOffice } from './server'

const { PORT = '4700', HOST, COMPANY, DATA } = process.env
/**
 * "large" stays a word and "3" becomes the number 3; anything else, 0 included, means the sample.
 * The result also names the default data file, so each size has its own.
 */
const company = COMPANY === 'large' ? 'large' : Number(COMPANY) || 'sample'

const office = await startOffice({
  port: Number(PORT),
  host: HOST,
  company,
  dataFile: resolve(DATA ?? `data/office-${company}.sqlite`),
  appFolder: resolve('dist/app'),
}).catch((problem: NodeJS.ErrnoException) => {
  console.error(
    problem.code === 'EADDRINUSE' ? `Port ${PORT} is taken. Choose another one: PORT=4701 npm start` : problem.message,
  )
  process.exit(1)
})

const { cAccountId, username, password } = config.sampleAccount
console.log(`
  The app:      ${office.url}
  Back office:  ${office.url}/office

  Company account number ${cAccountId}, user ${username}, password ${password}
`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void office.stop().then(() => process.exit(0)))
}
