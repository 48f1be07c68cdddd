import { colleagues } from '../colleagues'
import { findTown } from '../company/towns'
import type { Fields } from './content'
import { billInvoice } from './invoices'
import { hasPhoto } from './photos'
import { nextId, saveRow, type Values } from './rows'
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
  const town = findTown(textOf(record.NewCity), textOf(record.NewZip))
  const place = town && { latitude: town.latitude, longitude: town.longitude }
  saveRow(db, 'cAccount', cId, {
    cAccountId: aId, ...(known ? {} : { ...usual, ...none }), ...place, ...customerOf(record),
  })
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

/** Customers who were made or changed on the device travel with their document. */
export function orderAnswer(upload: Upload): Values {
  const { db, record } = upload
  if (record.cAccountId === NEW_CUSTOMER) {
    const ids = newCustomer(upload)
    return { iId: billInvoice(upload, ids.aId), ...ids }
  }
  const [cContactId, cAccountId] = [Number(record.cContactId), Number(record.cAccountId)]
  const isTheirs = db.get('SELECT 1 FROM cAccount WHERE cContactId = ? AND cAccountId = ?', [cContactId, cAccountId])
  if (record.NewSyncFlag === '1' && isTheirs) saveRow(db, 'cAccount', cContactId, customerOf(record), true)
  return { iId: billInvoice(upload, cAccountId), aId: 0, cId: 0 }
}

const CUSTOMERS = '6'

/** Where somebody has found a customer, all devices find them. */
export function placeCustomer({ db, record }: Upload) {
  if (record.pkTypeId !== CUSTOMERS) return
  db.run('UPDATE cAccount SET latitude = ?, longitude = ?, changed = ? WHERE cAccountId = ?', [
    Number(record.latitude), Number(record.longitude), Date.now(), Number(record.pkId),
  ])
}

export function moveLastVisit({ db, record, answered }: Upload) {
  const day = record.endDateTime?.split('T')[0]
  if (answered || !day) return
  db.run('UPDATE cAccount SET prevVisit = lastVisit, lastVisit = ?, changed = ? WHERE cAccountId = ?', [
    day, Date.now(), Number(record.cAccountId),
  ])
}

/** A contact is added by their user id; the office knows who that is. */
export function knownContact({ db, record, user }: Upload): Values {
  const contact = colleagues(db, user.userId).find(({ Id }) => Id === Number(record.chatContactUserId))
  return { madeBy: user.userId, ...(contact ? { name: String(contact.name), userName: String(contact.code) } : {}) }
}

/** A photo counts only once it is here. Those that the office has numbered may come back under another name. */
function askForBytes({ db, user, record }: Upload, isTask: boolean, id: Fields[string]) {
  if (!(Number(id) > 0 || hasPhoto(db, user, isTask, record.nameFile ?? ''))) throw new Refusal(NO_FILE)
}

const [PHOTO_NOTES, CAPTION] = [2, 4]

/** The caption of a photo is a note of its own. */
function addCaption({ db, record, answered }: Upload): Values {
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
  askForBytes(upload, false, record.cFileId)
  const answer = addCaption(upload)
  if (record.cFileTypeId !== SIGNED_CONTRACT) return answer
  const [cFileTypeId, cAccountId, active] = [record.cFileTypeId, record.cAccountId, record.active].map(Number)
  saveRow(db, 'cFile', serverId, {
    cFileTypeId, cAccountId, active, title: textOf(record.title), nameFile: textOf(record.nameFile),
  })
  return answer
}

export const photoOf = (upload: Upload) => askForBytes(upload, true, upload.record.cTaskFileId)

/** Tasks get their number here; until then the device shows a placeholder. */
export function newNumber({ db, user, serverId }: Upload): Values {
  const known = db.get('SELECT cTaskNo FROM cTask WHERE cTaskId = ?', [serverId])
  const customer = db.get('SELECT name FROM cAccount WHERE cAccountId = ? AND isPrimary = 1', [user.cAccountId])
  return {
    cTaskNo: String(known?.cTaskNo ?? `T-${1000 + serverId}`),
    // A customer's own user doesn't say whose task it is.
    ...(customer && { accountName: String(customer.name) }),
  }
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
