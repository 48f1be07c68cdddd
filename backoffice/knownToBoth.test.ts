/*
 * Holds the app's own tables against the sample office's, so that a name known to one side only
 * makes a test fail. The first three tests compare definitions alone: what the app stores of a
 * download, what it uploads, and the order of values that travel without names. The last two need
 * data and share one freshly filled sample company in a temporary folder, opened before the tests
 * and deleted after them. Each test gathers the offending names into a list and expects it to be
 * empty, so a failure prints them.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { questionType } from '../src/database/activityCodes'
import { storedSets } from '../src/sync/downloads/resultSets'
import type { Source } from '../src/sync/downloads/setForm'
import type { Row } from '../src/sync/protocol'
import { kinds } from '../src/sync/uploads/kinds'
import { openOfficeDatabase } from './officeDatabase'
import { quoted, resultSets } from './resultSets'
import { uploadKinds } from './uploads/kinds'

/** The short names that the app reads of a row, also within a rule. */
function namesRead(columns: Record<string, Source>): string[] {
  const read = new Set<string>()
  // A rule is run on a row that holds nothing: the proxy notes each name asked for and answers
  // undefined. A rule must therefore bear undefined, and a name that it reads only after some
  // value was found stays unnoticed.
  const row = new Proxy<Row>({}, { get: (_, name) => void read.add(String(name)) })
  for (const source of Object.values(columns)) {
    if (typeof source === 'string') read.add(source)
    else source(row)
  }
  return [...read]
}

test('what the app stores, the sample office can send (resultSets.ts)', () => {
  const missing = Object.entries(storedSets).flatMap(([name, { columns }]) => {
    const sent = resultSets[name]?.columns
    // A set that the office lacks altogether is listed by its bare name, a lacking column as
    // set.column.
    return sent ? namesRead(columns).filter((column) => !(column in sent)).map((column) => `${name}.${column}`) : name
  })
  expect(missing).toEqual([])
})

test('what the app sends, the sample office knows (uploads/kinds.ts)', () => {
  const sent = Object.values(kinds).flatMap(({ form, request }) => {
    // Mails go through the office to a customer.
    if (form === 'mail') return []
    // A form with a table is looked up by that table, another one by its request.
    return typeof form === 'object' && 'table' in form ? form.table : request
  })
  expect(sent.filter((name) => !(name in uploadKinds))).toEqual([])
})

test('values that travel without names have the same order for both', () => {
  const different = Object.values(kinds).flatMap(({ form, request, fields }) => {
    if (typeof form === 'object' ? !('table' in form) : form !== 'record') return []
    // A kind that the office does not know counts as having no fields, so it shows up as different
    // as soon as the app sends any.
    const known = uploadKinds[typeof form === 'object' && 'table' in form ? form.table : request]?.fields ?? []
    // Fields set to null take no place in the order, so they are left out before comparing.
    const sent = Object.keys(fields).filter((name) => fields[name] !== null)
    return sent.join() === known.join() ? [] : `${request}: ${sent.join()} for ${known.join()}`
  })
  expect(different).toEqual([])
})

const folder = mkdtempSync(join(tmpdir(), 'known-to-both-'))
let db: Awaited<ReturnType<typeof openOfficeDatabase>>
beforeAll(async () => { db = await openOfficeDatabase(join(folder, 'company.db'), 'sample') })
afterAll(() => {
  db.close()
  rmSync(folder, { recursive: true })
})

/** What this company never fills. */
const empty: Record<string, string> = {
  cAccount: 'address2',
  cActivityDetail: 'autoFillValue',
  cActivityDetailMisc: 'varVal2',
  cActivityResultDetailHistory: 'cActivityResultDetailIdH1 miscValueH1 cActivityResultDetailIdH2 miscValueH2 cActivityResultIdH3 cActivityResultDetailIdH3 resultValueDisplayH3',
  cActivityResultScanHistory: 'cActivityResultDetailIdH3 activityDateH3 resultValueH3 resultValueDisplayH3 accountRepIdH3 accountRepH3',
  cContractField: 'source2',
  cFile: 'cItemId refNumber',
  cInvoice: 'memo',
  cItem: 'grossWeight',
  cItemPromoCal: 'miscText2',
  cItemSpecial: 'refNumber note',
  cPicture: 'refNumber cNoteId note',
  cTask: 'closedBy closedDateTime modifyDateTime closedByName',
  cTaskAnswer: 'modifyDateTime insertDateTime',
  cTaskDetail: 'cTaskAnswerId note answerName answerCode answerBy answerDateTime modifyDateTime insertDateTime',
  cTaskDetailFileXref: 'cTaskDetailFileXrefId cTaskFileId cTaskDetailId active',
  cTaskFile: 'refNumber',
  cTaskQuestion: 'modifyDateTime insertDateTime',
}

// A column passes when at least one row holds something other than NULL or empty text; a 0 counts
// as filled. Columns listed in `empty` are not asked about.
test('what the sample office can send, its company has (company)', () => {
  const missing = Object.values(resultSets).flatMap(({ table, columns }) =>
    Object.values(columns)
      .filter((name) => !empty[table]?.split(' ').includes(name))
      .filter((name) => !db.get(`SELECT 1 FROM ${table} WHERE coalesce(${quoted(name)}, '') <> '' LIMIT 1`))
      .map((name) => `${table}.${name}`))
  expect(missing).toEqual([])
})

test('the sample company asks questions of every kind', () => {
  const asked = db.all(`SELECT DISTINCT cActivityLegendTypeId AS kind
    FROM cActivityDetail JOIN cActivityLegend USING (cActivityLegendId)`).map(({ kind }) => Number(kind))
  // `nothingToChoose` is taken out first, so the company need not have such a question.
  const { nothingToChoose: _, ...kindsOfOffices } = questionType
  const missing = Object.entries(kindsOfOffices).filter(([, kind]) => !asked.includes(kind)).map(([name]) => name)
  expect(missing).toEqual([])
})
