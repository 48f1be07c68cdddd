/*
 * Starts an office on a database in a temporary folder and asks it for the sales report over HTTP
 * as different users. The expected sums come straight from cInvoice in the same database file,
 * formatted like the report's, so that they can be compared as text.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startOffice } from '../server'

const folder = mkdtempSync(join(tmpdir(), 'office-'))
const dataFile = join(folder, 'office.sqlite')
let office: Awaited<ReturnType<typeof startOffice>>
// Port 0 lets the system pick a free one, so the requests take their address from office.url.
beforeAll(async () => void (office = await startOffice({ port: 0, company: 'sample', dataFile, appFolder: folder })))
afterAll(async () => {
  // The database lies in the folder, so the office has to stop before the folder goes.
  await office.stop()
  rmSync(folder, { recursive: true })
})

const [REP, ALL] = ['1001', '1001,1002,1003,1004,1005,1006']
const values = (people: string): string => encodeURIComponent(`${people}|2020-01-01|2099-12-31`)
const view = (user: string, people = ALL, password = '1234'): Promise<Response> => {
  const report = 'path=%2FSales%2FSales%20by%20Representative&params=employeeIds%7CstartDate%7CendDate'
  return fetch(
    `${office.url}/Kelbrants/Viewer.aspx?${report}&values=${values(people)}&db=RovoSample&id=${user}&pw=${password}`,
  )
}
/**
 * The greedy .* passes over the number of invoices to the last cell, the amount.
 */
const totalOf = async (reply: Response): Promise<string> => /Total<\/td>.*>([\d,.]+)<\/td>/.exec(await reply.text())![1]

it("what representatives have sold are their customers' invoices; only managers see everybody's", async () => {
  const db = new sqlite.Database(dataFile)
  const invoiced = (condition: string): string =>
    Number(
      db.get(`
    SELECT sum(totalAmount) AS total FROM cInvoice
    WHERE cAccountId IN (SELECT cAccountId FROM cAccount WHERE ${condition})`)!.total,
    ).toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
  const [all, own] = [invoiced('true'), invoiced(`accountRepId = ${REP}`)]
  db.close()
  // Both users ask for all six representatives; demo still gets only the sales of 1001.
  expect([await totalOf(await view('manager')), await totalOf(await view('demo'))]).toEqual([all, own])
})

it('nobody gets a report without a login, and no customer the figures of the company', async () => {
  expect([(await view('manager', ALL, 'guessed')).status, (await view('customer')).status]).toEqual([403, 403])
})
