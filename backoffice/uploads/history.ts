import { activityType, resultFlag } from '../../src/database/activityCodes'
import type { Fields } from './content'
import { nextId, saveRow, type Value, type Values } from './rows'
import { textOf, type Upload } from './upload'

/** What the last visits to a customer have found: the next one begins with it. */

const numberOf = (value?: string | null): Value =>
  (!value || Number.isNaN(Number(value)) ? (value ?? '') : Number(value))
/** Devices write -1 for an empty one. */
const furtherValue = (value?: string | null) => (value === '-1' ? '' : numberOf(value))

interface History {
  table: string
  /** Whose rows they are, and the column that tells them apart. */
  of: Values
  key: string
  /** Which column names the result. */
  result: string
  /** How many visits are remembered. */
  places: number
  /** The newest values of each row, without the number of their place. */
  found: Map<number, Values>
}

/** Each row's newest values take the first place, and the others move back. */
function addFound({ db, answered }: Upload, { table, of, key, result, places, found }: History): void {
  const condition = Object.keys(of).map((name) => `${name} = ?`).join(' AND ')
  const rows = db.all(`SELECT * FROM ${table} WHERE ${condition}`, Object.values(of)) as Values[]
  const known = new Map(rows.map((row) => [Number(row[key]), row]))
  for (const [id, values] of found) {
    const before = known.get(id)
    // The newer contents of the same result take its own place.
    const own = answered && [1, 2, 3].find((place) => before?.[`${result}H${place}`] === values[result])
    const row: Values = { ...of, [key]: id }
    for (const [name, value] of Object.entries(values)) {
      row[`${name}H${own || 1}`] = value
      if (!before || own) continue
      for (let place = places; place > 1; place--) row[`${name}H${place}`] = before[`${name}H${place - 1}`]
    }
    saveRow(db, table, before ? Number(before[`${table}Id`]) : nextId(db, '', [table]), row)
  }
}

/** Of several lines the first one counts. */
const firstOf = (lines: Fields[], id: string, valuesOf: (line: Fields) => Values): Map<number, Values> =>
  new Map(lines.toReversed().map((line) => [Number(line[id]), valuesOf(line)]))

const { adHoc, customScan, productScan, rackAuthorization, rackScan } = activityType

function addAnswers(upload: Upload): void {
  const { record, lines, serverId } = upload
  addFound(upload, {
    table: 'cActivityResultDetailHistory', key: 'cActivityDetailId', result: 'cActivityResultId',
    of: { cAccountId: Number(record.cAccountId), cActivityId: Number(record.cActivityId) },
    // The third place of a custom scan holds the office's own figures.
    places: Number(record.cActivityTypeId) === customScan ? 2 : 3,
    found: firstOf(lines, 'cActivityDetailId', (line) => ({
      cActivityResultId: serverId, resultValue: numberOf(line.resultValue), miscValue: furtherValue(line.miscValue),
      miscValue2: furtherValue(line.miscValue2), resultValueDisplay: textOf(line.resultValueDisplay),
    })),
  })
}

/** A product has one history, whichever scan has found it. */
function addProducts(upload: Upload): void {
  const { db, user, record, lines, serverId } = upload
  const rep = db.get('SELECT name FROM cAccount WHERE cContactId = ?', [user.cContactId])
  const visit = {
    cActivityResultDetailId: serverId, activityDate: (record.endDateTime || record.startDateTime || '').slice(0, 10),
    accountRepId: user.cContactId, accountRep: String(rep?.name ?? ''),
  }
  const seen = lines.filter(({ cItemId, resultValue }) => Number(cItemId) > 0 && Number(resultValue) > 0)
  addFound(upload, {
    table: 'cActivityResultScanHistory', key: 'cItemId', result: 'cActivityResultDetailId', places: 3,
    of: { cAccountId: Number(record.cAccountId) },
    found: firstOf(seen, 'cItemId', ({ resultValue, resultValueDisplay }) =>
      ({ ...visit, resultValue: numberOf(resultValue), resultValueDisplay: textOf(resultValueDisplay) })),
  })
}

export function addHistory(upload: Upload): Values {
  const { record, serverId } = upload
  const type = Number(record.cActivityTypeId)
  if (type !== adHoc || Number(record.syncFlag) !== resultFlag.removed) {
    addAnswers(upload)
    if ([productScan, rackAuthorization, rackScan].some((scan) => scan === type)) addProducts(upload)
  }
  return { arId: serverId }
}
