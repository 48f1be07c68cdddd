import { colleagues } from '../colleagues'
import type { Fields } from './content'
import { hasPhoto } from './photos'
import { nextId, saveRow, type Value, type Values } from './rows'
import { NO_FILE, Refusal, textOf, type Upload } from './upload'

const NEW_CUSTOMER = '999'
const [CUSTOMER, NEW] = [1, 2]

/** Where the fields of a customer who came with a document belong. */
const customerFields = {
  NewCoName: 'name', NewContact: 'contact', NewAddress: 'address', NewAddress2: 'address2', NewCity: 'city',
  NewState: 'state', NewZip: 'zipCode', NewPhone: 'phone', NewFax: 'fax', NewEmail: 'email', NewTerms: 'terms',
  NewCountry: 'country',
}

const customerOf = (record: Fields): Values =>
  Object.fromEntries(Object.entries(customerFields).map(([field, column]) => [column, textOf(record[field])]))

/**
 * The customer whom this document or an earlier one has brought: several can be on the way for the same new customer,
 * and all of them bring the customer until the device has its answer.
 */
function knownCustomer({ db, user, record, answered }: Upload): { aId: number; cId: number } | undefined {
  const brought = Number(answered?.aId) > 0 ? answered : db.get(
    `SELECT answer ->> 'aId' AS aId, answer ->> 'cId' AS cId FROM received
    WHERE kind = 'newOrder' AND userId = ? AND content ->> 'misc2Id' = ? AND answer ->> 'aId' > 0
      AND content ->> 'NewCoName' = coalesce(?, content ->> 'NewCoName') ORDER BY id DESC LIMIT 1`,
    [user.userId, record.misc2Id, record.NewCoName || null],
  )
  return brought ? { aId: Number(brought.aId), cId: Number(brought.cId) } : undefined
}

function newCustomer(upload: Upload): Values {
  const { db, user, record } = upload
  const known = knownCustomer(upload)
  if (!record.NewCoName) {
    if (!known) throw new Refusal()
    return known
  }
  const next = (id: string) => Number(db.get(`SELECT max(${id}) AS id FROM cAccount`)?.id) + 1
  const { aId, cId } = known ?? { aId: next('cAccountId'), cId: next('cContactId') }
  const usual = {
    cContactTypeId: CUSTOMER, cStatusId: NEW, accountRepId: user.cContactId, customerId: aId, refNumber: String(aId),
    isPrimary: 1, active: 1,
  }
  const none = { creditLine: 0, balance: 0, parentId: 0, frequency: 0, tax1Exempt: 0, tax2Exempt: 0 }
  saveRow(db, 'cAccount', cId, { cAccountId: aId, ...(known ? {} : { ...usual, ...none }), ...customerOf(record) })
  return { aId, cId }
}

/**
 * Where cards are taken, the reference number is a card's, with its expiry and code: "4111-1111-1111-1234 12/27 123".
 */
export const withoutCard = (record: Fields): Fields =>
  ({
    ...record,
    refNumber: record.refNumber?.replace(/^\d{4}-(?:\d{4}-\d{4}-|\d{6}-\d)(\d{4})( .*)?$/, 'XXXX-XXXX-XXXX-$1') ?? null,
  })

const isInvoice = ({ SyncFlag }: Fields) => SyncFlag?.startsWith('2')

/** Customers who were made or changed on the device travel with their document. */
export function orderAnswer(upload: Upload): Values {
  const { db, record, serverId } = upload
  const iId = isInvoice(record) ? serverId : 0
  if (record.cAccountId === NEW_CUSTOMER) return { iId, ...newCustomer(upload) }
  const [cContactId, cAccountId] = [Number(record.cContactId), Number(record.cAccountId)]
  const isTheirs = db.get('SELECT 1 FROM cAccount WHERE cContactId = ? AND cAccountId = ?', [cContactId, cAccountId])
  if (record.NewSyncFlag === '1' && isTheirs) saveRow(db, 'cAccount', cContactId, customerOf(record), true)
  return { iId, aId: 0, cId: 0 }
}

const OF_INVOICES = '2'

/** What is paid on an invoice isn't owed any more, on no device. */
export function payInvoices({ db, record, lines, before }: Upload) {
  const update = `UPDATE cInvoice SET paymentAmount = round(paymentAmount + ?, 2), changed = ?
    WHERE cInvoiceId = ? AND cAccountId = ?`
  const pay = ({ cPaymentSourceId, cAccountId }: Fields, paid: Fields[], sign: number) => {
    if (cPaymentSourceId !== OF_INVOICES) return
    for (const { pkId, amount } of paid) {
      db.run(update, [sign * Number(amount), Date.now(), Number(pkId), Number(cAccountId)])
    }
  }
  if (before) pay(before as Fields, before.lines ?? [], -1)
  pay(record, lines, 1)
}

export function moveLastVisit({ db, record, answered }: Upload) {
  const day = record.endDateTime?.split('T')[0]
  if (answered || !day) return
  db.run('UPDATE cAccount SET prevVisit = lastVisit, lastVisit = ?, changed = ? WHERE cAccountId = ?', [
    day, Date.now(), Number(record.cAccountId),
  ])
}

const [AD_HOC, CUSTOM_SCAN] = ['7', '8']
const answerColumns = ['cActivityResultId', 'resultValue', 'miscValue', 'miscValue2', 'resultValueDisplay']
const numberOf = (value?: string | null): Value =>
  (!value || Number.isNaN(Number(value)) ? (value ?? '') : Number(value))
/** Devices write -1 for an empty one. */
const furtherValue = (value?: string | null) => (value === '-1' ? '' : numberOf(value))

/**
 * The last three answers to each question, the newest first. The third place of a custom scan holds the office's own
 * figures.
 */
export function addHistory({ db, record, lines, serverId, answered }: Upload): Values {
  const answer = { arId: serverId }
  if (record.cActivityTypeId === AD_HOC && record.syncFlag === '2') return answer
  const [cAccountId, cActivityId] = [Number(record.cAccountId), Number(record.cActivityId)]
  const rows = db.all('SELECT * FROM cActivityResultDetailHistory WHERE cAccountId = ? AND cActivityId = ?', [
    cAccountId, cActivityId,
  ])
  const known = new Map(rows.map((row) => [Number(row.cActivityDetailId), row as Values]))
  const first = new Map(lines.toReversed().map((line) => [Number(line.cActivityDetailId), line]))
  for (const [cActivityDetailId, line] of first) {
    const before = known.get(cActivityDetailId)
    const values: Value[] = [
      serverId, numberOf(line.resultValue), furtherValue(line.miscValue), furtherValue(line.miscValue2),
      textOf(line.resultValueDisplay),
    ]
    const row: Values = { cAccountId, cActivityId, cActivityDetailId }
    answerColumns.forEach((name, index) => {
      row[`${name}H1`] = values[index]
      // The newer contents of the same result take its own place.
      if (!before || (answered && before.cActivityResultIdH1 === serverId)) return
      row[`${name}H2`] = before[`${name}H1`]
      if (record.cActivityTypeId !== CUSTOM_SCAN) row[`${name}H3`] = before[`${name}H2`]
    })
    const id = before ? Number(before.cActivityResultDetailHistoryId) : nextId(db, '', ['cActivityResultDetailHistory'])
    saveRow(db, 'cActivityResultDetailHistory', id, row)
  }
  return answer
}

/** A contact is added by their user id; the office knows who that is. */
export function knownContact({ db, record, user }: Upload): Values {
  const contact = colleagues(db, user.userId).find(({ Id }) => Id === Number(record.chatContactUserId))
  return { madeBy: user.userId, ...(contact ? { name: String(contact.name), userName: String(contact.code) } : {}) }
}

const [PHOTO_NOTES, CAPTION] = [2, 4]

/** The caption of a photo is a note of its own. */
function addCaption({ db, user, record, answered }: Upload): Values {
  if (!hasPhoto(db, user, false, record.nameFile ?? '')) throw new Refusal(NO_FILE)
  const [note, before, onId] = [textOf(record.note), Number(answered?.nId ?? 0), Number(record.cNoteId)]
  if (!note) {
    if (before) db.run('DELETE FROM cNote WHERE cNoteId = ?', [before])
    return { nId: 0, onId }
  }
  const nId = before || nextId(db, 'syncNote', ['cNote'])
  const values = {
    cNoteGroupId: PHOTO_NOTES, cAccountId: Number(record.cAccountId), note, cNoteTypeId: CAPTION,
    noteDate: textOf(record.fileDate),
  }
  saveRow(db, 'cNote', nId, values)
  return { nId, onId }
}

const SIGNED_CONTRACT = '1'

/** A contract belongs to its customer: whoever visits them next needs it. */
export function addFile(upload: Upload): Values {
  const { db, record, serverId } = upload
  const answer = addCaption(upload)
  if (record.cFileTypeId !== SIGNED_CONTRACT) return answer
  const [cFileTypeId, cAccountId, active] = [record.cFileTypeId, record.cAccountId, record.active].map(Number)
  saveRow(db, 'cFile', serverId, {
    cFileTypeId, cAccountId, active, title: textOf(record.title), nameFile: textOf(record.nameFile),
  })
  return answer
}

export function photoOf({ db, user, record }: Upload) {
  if (!hasPhoto(db, user, true, record.nameFile ?? '')) throw new Refusal(NO_FILE)
}

/** Tasks get their number here; until then the device shows a placeholder. */
export function newNumber({ db, serverId }: Upload): Values {
  const known = db.get('SELECT cTaskNo FROM cTask WHERE cTaskId = ?', [serverId])
  return { cTaskNo: String(known?.cTaskNo ?? `T-${1000 + serverId}`) }
}

/** A line keeps the device's id of its answer, although the answer has arrived. */
export function knownAnswer({ db, user, record }: Upload): Values {
  const cTaskAnswerId = Number(record.cTaskAnswerId)
  if (!(cTaskAnswerId < -1)) return {}
  const answer = db.get(
    "SELECT serverId FROM received WHERE kind = 'newTaskAnswer' AND userId = ? AND deviceId = ? ORDER BY id DESC",
    [user.userId, cTaskAnswerId],
  )
  return answer ? { cTaskAnswerId: Number(answer.serverId) } : {}
}

export function ownName({ db, user, record }: Upload): Values {
  const writer = db.get('SELECT name FROM cAccount WHERE cContactId = ?', [Number(record.createdBy) || user.cContactId])
  return { createdByName: String(writer?.name ?? '') }
}
