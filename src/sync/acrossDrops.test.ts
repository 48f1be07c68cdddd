/*
 * Breaks off chosen requests while the line itself still answers, and checks that a run loses only
 * these. The first test sends and fetches through `useSampleOffice` with a `fetch` that fails for
 * certain contents; the second calls `acrossDrops` directly and lets the line go once.
 */
import { expect, it, vi } from 'vitest'
import { iZOR } from '../database/iZOR'
import { database } from '../framework/dataAccess'
import { MissingPart } from '../framework/parts'
import { addRows } from '../testing/memoryDatabase'
import { useSampleOffice } from '../testing/sampleOffice'
import { acrossDrops } from './acrossDrops'
import { queueUploads } from './uploads'

// The waits between two looks for the line take no time here.
vi.mock('../framework/pause', () => ({ pause: async () => {} }))
vi.mock('../device/files', () => ({ readFile: async () => undefined, saveFile: async () => {} }))
vi.mock('../device/features', async (original) => ({ ...(await original<object>()), isAppLocal: () => true }))

const { run, stored } = useSampleOffice()
const rows = async (query: string) => (await database.getData(query)).rows

it('what always breaks off though the line is there fails by itself; all the rest comes and goes in the same run', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await run('Customers', 'Products', 'Catalog')
  const [[cAccountId]] = await rows('SELECT min(cAccountId) FROM cAccount')
  await addRows('cNote', ['Lost 1', 'Lost 2', 'Lost 3', 'Not lost'].map((note, index) => ({
    cNoteId: -1 - index, cAccountId, note, cNoteTypeId: 1, noteDate: iZOR.now(), SyncFlag: 1,
  })))
  // The first of the files that are still at -1 is the one whose download breaks off. At the end
  // it must be the only one left there.
  const [[cFileId, picture]] = await rows('SELECT cFileId, nameFile FROM cFile WHERE SyncFlag = -1')

  const online = globalThis.fetch
  const brokenOff: string[] = []
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, how) => {
    // Address and body are searched together, as the telling part may be in either. The probe of
    // `acrossDrops` has none of these parts, so it gets through and the line counts as there.
    const request = decodeURIComponent(`${String(address)} ${String(how?.body)}`)
    const troubled = ['Lost 1', 'Lost 2', 'Lost 3', 'table=cRoute', `filename=${picture}&size=1024`]
    const trouble = troubled.find((part) => request.includes(part))
    if (!trouble) return online(address, how)
    brokenOff.push(trouble)
    throw new TypeError('Failed to fetch')
  })
  await queueUploads()
  const errors = await run('Routes', 'Notes', 'files')
  line.mockRestore()

  // Three notes and the routes make four, and the file comes last. Three broken-off notes in a row
  // don't end the run: `noteAnswer` counts only timeouts towards its limit of three.
  expect(errors).toEqual([...Array(4).fill('Status: no_answer'), expect.stringContaining(`Id: ${cFileId} `)])
  // The office may have a record although its answer is missing; what is only asked for gets one more try.
  expect(brokenOff).toEqual([
    'Lost 1', 'Lost 2', 'Lost 3', ...Array(2).fill('table=cRoute'), ...Array(2).fill(`filename=${picture}&size=1024`),
  ])
  expect(stored("SELECT note FROM cNote WHERE note LIKE '%lost%'")).toEqual([['Not lost']])
  expect(await rows('SELECT cFileId FROM cFile WHERE SyncFlag = -1')).toEqual([[cFileId]])
})

it('what the app itself lacks for the run is waited for as well', async () => {
  // This one failure hits the probe, not the jobs: the first probe finds no line, the second does,
  // which makes two calls.
  const line = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const jobs = vi.fn(async () => 'here').mockRejectedValueOnce(new MissingPart('The jobs are missing'))
  expect([await acrossDrops(jobs), line.mock.calls.length]).toEqual(['here', 2])
  line.mockRestore()
})
