/*
 * Turns the records of a device and those of the office into maps of one shape, so that comparing
 * two maps shows what is lacking, doubled or changed. The SQL for both sides stands in kinds, and
 * listed makes entries of the rows, with numbers and empty fields levelled. Device queries go
 * through rows, office queries through the stored function that is handed in. Values are told
 * apart only by their place, so both queries of a kind must name their columns in the same order.
 */
import { activityStatus } from '../database/activityCodes'
import { awaitsApproval } from '../database/approval'
import { noteType } from '../database/accountCodes'
import { isBOJ } from '../framework/environment'
import { fileType } from '../device/storedFiles'
import { rows } from './company'
import type { useSampleOffice } from './sampleOffice'

/** What is recorded in and around store visits, each under a key that no synchronisation changes. */
export type FieldWork = Map<string, string>

/**
 * The content column holds JSON, from which ->> takes a field as a plain SQL value. The text ends
 * with its WHERE clause, so a caller can append a condition with AND, as the kind document does.
 */
const received = (kind: string, ...fields: string[]): string =>
  `SELECT ${fields.map((field) => `content ->> '${field}'`).join()} FROM received WHERE kind = '${kind}'`

/**
 * This list serves both sides: written into a template it becomes column names joined by commas,
 * and spread into received it names the JSON fields. The first name is the key.
 */
const visit = ['cAccountStartEndTimeId', 'cAccountId', 'startDateTime', 'endDateTime']
const result = ['cActivityResultId', 'cAccountId', 'cActivityId', 'cAccountStartEndTimeId']
const photo = ['nameFile', 'cAccountId', 'AccountStartEndTimeId', 'refNumber', 'title', 'note']
const time = ['CheckInDate', 'cEmployeeTimeTypeId', 'cAccountId', 'CheckOutDate']
const document = ['insertDateTime', 'cAccountId', 'accountStartEndTimeId', 'totalAmount']
const answer = (line: (field: string) => string): string => `${line('cActivityResultId')} || ' ' ||
  ${line('cActivityDetailId')}, ${['resultValue', 'resultValueDisplay', 'miscValue', 'miscValue2'].map(line).join()}`

/**
 * Conditions that let everything through. They narrow only the device's queries; those of the
 * office take no notice of them.
 */
const all = { visits: 'TRUE', results: 'TRUE', times: 'TRUE', documents: 'TRUE' }

/** Queries of the device and of the office; one where their tables are the same. The first column is the key. */
const kinds = ({ visits, results, times, documents } = all): Record<string, [here: string, there?: string]> => ({
  visit: [`SELECT ${visit} FROM cAccountStartEndTime WHERE ${visits}`, received('syncAccountStartTime', ...visit)],
  result: [`SELECT ${result} FROM cActivityResult WHERE ${results}`, received('newActivityResult', ...result)],
  answer: [
    `SELECT ${answer((field) => field)} FROM cActivityResultDetail JOIN cActivityResult USING (cActivityResultId)
      WHERE ${results} ORDER BY cActivityResultDetailId`,
    `SELECT ${answer((field) => `(value ->> '${field}')`)} FROM received, json_each(content, '$.lines')
      WHERE kind = 'newActivityResult' ORDER BY value ->> 'cActivityResultDetailId' + 0`,
  ],
  photo: [
    `SELECT nameFile, cFile.cAccountId, AccountStartEndTimeId, refNumber, title, note FROM cFile
      LEFT JOIN cNote USING (cNoteId) WHERE cFileTypeId = ${fileType.photo} AND active = 1`,
    received('newFile', ...photo),
  ],
  time: [`SELECT ${time} FROM cEmployeeTime WHERE ${times}`, received('syncEmployeeTime', ...time)],
  document: [
    `SELECT ${document} FROM OrderReq WHERE void = 0 AND ${documents}`,
    `${received('newOrder', ...document)} AND content ->> 'void' = '0'`,
  ],
  note: [`SELECT noteDate, cAccountId, note FROM cNote WHERE cNoteTypeId = ${noteType.device}`],
  rack: [`SELECT cAccountId || ' ' || cActivityId || ' ' || cItemRetailRackLocationXrefId, name, quantity
    FROM cActivityRackXref WHERE active = 1 ORDER BY name, quantity`],
  task: ['SELECT insertDateTime, cAccountId, name, note, cTaskStatusId, cTaskPriorityId FROM cTask'],
  'task line': [`SELECT task.insertDateTime || line.name || line.questionName, line.note, answerName,
    (SELECT count(*) FROM cTaskDetailFileXref link WHERE link.cTaskDetailId = line.cTaskDetailId)
    FROM cTaskDetail line JOIN cTask task USING (cTaskId) ORDER BY abs(cTaskDetailId)`],
  'task note': [`SELECT noteDate || written.note, task.insertDateTime
    FROM cTaskNote written JOIN cTask task USING (cTaskId)`],
})

/** What the next visits begin with. */
const history = `SELECT cAccountId || ' ' || cActivityId || ' ' || cActivityDetailId, ${[1, 2, 3].map((place) =>
  `cActivityResultIdH${place}, resultValueH${place}, resultValueDisplayH${place}`).join()}
  FROM cActivityResultDetailHistory`

/** Both sides write numbers and empty fields in their own ways. */
function plain(value: unknown): string {
  const text = String(value ?? '')
  // '5.0' becomes '5' and 'abc' stays, while null, '-1' and '0.00' all become empty, so a change
  // from 0 to empty doesn't show.
  return ['', 'null', '-1', '0'].includes(text) || Number(text) === 0 ? '' : Number(text) ? String(Number(text)) : text
}

function listed(found: [kind: string, rows: unknown[][]][]): FieldWork {
  const work: FieldWork = new Map()
  for (const [kind, records] of found) {
    for (const [id, ...values] of records) {
      // The row [7, null, '5.0'] of the kind visit gives the key 'visit 7' and the content ' | 5'.
      // The key isn't levelled, so both sides must write it alike. Rows with the same key are
      // joined in the order they arrive, so that order must agree on both sides too.
      const [key, content] = [`${kind} ${String(id)}`, values.map(plain).join(' | ')]
      // Whatever stands there twice shows.
      work.set(key, work.has(key) ? `${work.get(key)} AND ${content}` : content)
    }
  }
  return work
}

async function listKinds(conditions: typeof all): Promise<FieldWork> {
  const found = Object.entries(kinds(conditions)).map(async ([kind, [here]]): Promise<[string, unknown[][]]> =>
    [kind, await rows(here)])
  return listed(await Promise.all(found))
}

/** All that the device holds, but for what auditors say of earlier answers: that lives on in their tasks. */
export const fieldWork = (): Promise<FieldWork> =>
  listKinds({ ...all, results: `cActivityStatusId <> ${activityStatus.audit}` })

/** What of it the office gets, and what it answers. Auditors fetch histories only of those whom they visit. */
export async function sentWork(): Promise<FieldWork> {
  const [visits, times] = ['endDateTime IS NOT NULL', 'CheckOutDate IS NOT NULL']
  // A result counts as sent only if its visit has ended, even when the result itself is complete.
  const ended = `SELECT cAccountStartEndTimeId FROM cAccountStartEndTime WHERE ${visits}`
  const sent = await listKinds({
    visits, times, documents: `NOT ${awaitsApproval()}`,
    results: `cActivityStatusId = ${activityStatus.complete} AND cAccountStartEndTimeId IN (${ended})`,
  })
  // The spread takes in the whole conditional, so with isBOJ set no history is added.
  return new Map([...sent, ...isBOJ ? [] : listed([['history', await rows(history)]])])
}

/**
 * Takes everything that is stored, and the history whatever isBOJ says. A kind with a single query
 * runs that same SQL at the office.
 */
export function workAtOffice({ stored }: Pick<ReturnType<typeof useSampleOffice>, 'stored'>): FieldWork {
  const queries = { ...kinds(), history: [history] }
  return listed(Object.entries(queries).map(([kind, [here, there = here]]) => [kind, stored(there)]))
}
