/*
 * Runs the model of the office's reports against a sample office, in which `fail` sets a fault for
 * all requests or for one page. Files, viewer and window are replaced, so what would be stored or
 * opened can be read from `files` and `windows`. Faults and windows are reset before each test,
 * but `files` is not: the last test counts on nothing having been stored before it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import '../../commands'
import { session } from '../../database/state'
import { database } from '../../framework/dataAccess'
import '../../testing/keysFromOne'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import { createServerReports } from './serverReports'

/**
 * Vitest lifts `vi.mock` above the imports; `vi.hoisted` lifts this map with it, so it exists
 * before the replaced module is used.
 */
const files = vi.hoisted(() => new Map<string, Blob>())
vi.mock('../../device/files', () => ({
  readFile: async (path: string) => files.get(path),
  saveFile: async (path: string, content: Blob) => void files.set(path, content),
}))
vi.mock('../../shell/fileViewer/FileViewer', () => ({ showFile: async () => {} }))

const { fail } = useSampleOffice()
const windows: string[][] = []
beforeEach(async () => {
  await fail('none')
  windows.length = 0
  vi.stubGlobal('window', { open: (...opened: string[]) => void windows.push(opened) })
})

async function openForm(name: string) {
  const model = createServerReports()
  // Has to come before `choose`, because the report is looked up by name in the list that it
  // fills.
  await model.load()
  await model.choose(model.server.reports.find((report) => report.name === name)!)
  return model
}
/** The form of the report on a route's customers, before anything is chosen. */
const openRoute = () => openForm('Customers of a Route')

it('what follows a choice comes anew; without an answer the form stays as it was, and the user is told', async () => {
  const { server, chooseValues } = await openRoute()
  const [route, customers] = [0, 1]
  expect(server.fields).toMatchObject([
    { kind: 'list', value: '' },
    { kind: 'number', isWaiting: true },
  ])
  user.picks = 'Monday'
  await chooseValues(server.fields[route])
  // Monday goes to the office as its value, 1. The answer now has choices for the customers, so
  // the field that was waiting as a number turns into a list.
  expect(server.fields).toMatchObject([{ value: '1' }, { kind: 'list', isMulti: true }])
  user.picks = server.fields[customers].choices[2].label
  await chooseValues(server.fields[customers])
  const filled = JSON.stringify(server.fields)

  for (const fault of ['error', 'notJson']) {
    await fail(fault, 'GetParams.aspx')
    user.picks = 'Tuesday'
    // The store is written only after the answer, so a failed request leaves the fields as they
    // were, down to the route's old value.
    await expect(chooseValues(server.fields[route])).rejects.toThrow()
    expect(JSON.stringify(server.fields)).toBe(filled)
  }
})

it('only a form that asks for people waits for their list; without it everybody is offered, and the user is told', async () => {
  await fail('silent', 'spGetEmployeeOrgTree')
  // This form has no field for people, so it opens although their list never comes.
  expect((await openRoute()).server.fields).toHaveLength(2)
  await fail('error', 'spGetEmployeeOrgTree')
  const { server, choose } = await openForm('Sales by Representative')
  const offered = (): number => server.fields[0].choices.length
  // Without the user's list the six people of the office are offered, with one message.
  expect([offered(), user.read]).toEqual([6, ['err_people']])
  await fail('none')
  // The failed request was forgotten, so opening the form again asks anew. Now the user's own list
  // replaces the office's, and no second message comes.
  await choose(server.report!)
  expect([offered(), user.read]).toEqual([1, ['err_people']])
})

it('a reply that was cut off changes neither the catalogue nor a form', async () => {
  const { server, load, choose } = await openRoute()
  const before = JSON.stringify(server)
  const whole = fetch
  // Drops everything from the first separator on, which leaves a reply with one list where two are
  // expected.
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) =>
    new Response((await (await whole(...request)).text()).split('^|')[0]))
  await expect(load()).rejects.toThrow('no second list')
  await expect(choose(server.reports[0])).rejects.toThrow('no second list')
  vi.stubGlobal('fetch', whole)
  expect(JSON.stringify(server)).toBe(before)
})

it('a report opens with its login in a window that learns nothing of the app', async () => {
  const { generate } = await openRoute()
  await generate()
  const [[address, ...where]] = windows
  // `noopener` keeps the new page from reaching the app's window, and `noreferrer` keeps the app's
  // address from being sent along.
  expect(where).toEqual(['_blank', 'noopener,noreferrer'])
  // Nothing is filled in, so the two empty values are joined to a lone separator, while both names
  // are still sent.
  expect(address).toContain(`path=%2FSales%2FCustomers%20of%20a%20Route&params=routeId%7CcustomerIds&values=%7C&`)
  expect(address.endsWith(session.loginData)).toBe(true)
  expect(await (await fetch(address)).text()).toContain('<h1>Customers of a Route</h1>')
})

it('a copy is kept as a document of this device; what is no PDF is none', async () => {
  const { setServer, generate } = await openRoute()
  const saved = async () => (await database.getData('SELECT cFileId, cFileTypeId, title, SyncFlag FROM cFile')).rows
  setServer({ isSaved: true, copyName: 'Mine' })
  await fail('notJson', 'Viewer.aspx')
  await expect(generate()).rejects.toThrow('File Not found!')
  // The reply is checked before anything is kept: neither a file nor a row is left behind.
  expect([files.size, await saved()]).toEqual([0, []])
  await fail('none')
  await generate()
  expect(await saved()).toEqual([[-1, 1_999_999, 'Mine', 0]])
  const [[path, copy]] = files
  // A PDF begins with these five characters.
  expect([path, (await copy.text()).slice(0, 5)]).toEqual([expect.stringMatching(/^rpt\d+\.pdf$/), '%PDF-'])
})
