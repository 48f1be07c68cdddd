import { timingSafeEqual } from 'node:crypto'
import type { Database } from 'node-sqlite3-wasm'
import { config } from '../src/config'
import { accountPhotos, peopleUnder, receivedCalls } from './calls'
import type { Company, PlayedCompanies } from './companies'
import { trucks } from './company/reference'
import { deviceSettings } from './devices'
import { downloads, type Download } from './downloads'
import type { Body } from './fileIn'
import { employees, fundSettings, fundTypes, keepTransaction } from './funds'
import { keepMail } from './mail'
import { employeeLocations } from './map'
import { changedRows } from './officeDatabase'
import { itemsToReceive, pendingOrders } from './purchaseOrders'
import {
  BadRequest, readSince, refusedLogin, reply, serverTime, type Keys, type Row, type SetDocument,
} from './protocol'
import { reportCatalogue } from './reports/reportServer'
import { isScreen, keepScreen } from './screens'
import { resultSets } from './resultSets'
import { settingsOf } from './settings'
import { channelSettings } from './channel'
import { colleagues, keepNotice } from './colleagues'
import { readDocument } from './uploads/content'
import { uploadKinds } from './uploads/kinds'
import { keepPhoto } from './uploads/photos'
import { receive } from './uploads/receive'
import { findUser, setPassword, type User } from './users'
import { fulfillOrders, warehouseProcedures } from './warehouse'

export interface Office {
  db: Database
  companies: PlayedCompanies
  /** The web service's own address as the caller knows it, ending in "/". */
  serviceAddress: string
  /** The device's id of a record that somebody wants refused; the empty text stands for every one. */
  refusedRecord?: string
}

const WRONG_LOGIN = 'Wrong user name or password.'

/** Where employees are, and what the company buys, moves and owes, is no customer's business. */
function refuseCustomers({ cAccountId }: User): void {
  if (cAccountId) throw new BadRequest('Only for the people of the company', 403)
}

const sameText = (given: string, expected: string) => {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)]
  return a.length === b.length && timingSafeEqual(a, b)
}

export async function login({ db, companies }: Office, keys: Keys): Promise<User | undefined> {
  const company = companies.find((one) => one.db === keys.get('db'))
  const person = company && (await findUser(db, keys.get('id'), keys.get('pw')))
  return person && { ...person, company }
}

type Handler = (office: Office, keys: Keys, body: Body) => string | Promise<string>

/** What somebody who is logged in asks for. */
interface Asked {
  user: User
  office: Office
  keys: Keys
  body: Body
}

/** Answers those who log in with their name and password, and nobody else. */
const forUsers = (answer: (asked: Asked) => string | Promise<string>): Handler => async (office, keys, body) => {
  const user = await login(office, keys)
  return user ? answer({ user, office, keys, body }) : refusedLogin(WRONG_LOGIN)
}

const accepted = ({ userId, cContactId, cEmployeeId }: User, status: string) => ({
  Login: [{ id: userId, status, cCId: cContactId, cEId: cEmployeeId }],
})

export const SLOGAN = 'Fresh every morning'

/** What devices know of their company. */
export const aboutCompany = ({ name, db }: Company, serviceAddress: string) => ({
  n: name,
  db,
  add: 'Industriestrasse 12, 8005 Zürich Tel: 044 555 01 80',
  sl: SLOGAN,
  url: serviceAddress,
})

/** The central service's part: which company an account number belongs to. */
function companyConfiguration({ companies, serviceAddress }: Office, keys: Keys) {
  if (!sameText(keys.get('id') ?? '', config.accessIdentifier)) throw new BadRequest('Unknown access identifier', 403)
  const company = companies.find(({ cAccountId }) => cAccountId === keys.get('db')?.trim())
  if (!company) return reply({ TotalRecords: 0, Result: [] })
  return reply({ TotalRecords: 1, Result: [aboutCompany(company, serviceAddress)] })
}

const userConfiguration = forUsers(({ user, office, keys }) => {
  // Customers don't hear what the company's people say to each other.
  const channel = user.cAccountId ? [] : channelSettings(office.serviceAddress)
  const { db } = office
  const settings = [...settingsOf(db, user), ...fundSettings(db, user), ...deviceSettings(db, user, keys), ...channel]
  return reply({ ...accepted(user, 'Login accepted.'), Result: settings })
})

const changePassword = forUsers(async ({ user, office, keys }) => {
  const wanted = keys.get('newpw') ?? ''
  if (!/^\S{4,}$/.test(wanted)) return refusedLogin('A password has at least 4 characters and no blanks.')
  await setPassword(office.db, user, wanted)
  return reply(accepted(user, 'Password changed.'))
})

/** Answers with rows, or with a text of its own. */
type Procedure = (params: string[], office: Office, user: User) => Row[] | string

const REPORT_LIST = 'spGetKelbrants'

/** The stored procedures that screens call by name. */
export const procedures: Record<string, Procedure> = {
  ...warehouseProcedures,
  spGetChatContacts: ([userId], { db }) => colleagues(db, Number(userId)),
  spGetTrucksToLoad: () => trucks,
  spGetEmployeeLocation: (_, { db }) => employeeLocations(db),
  spGetManagerOrgTree: (_, { db }) => employees(db),
  spGetEmployeeOrgTree: (_, { db }, user) => peopleUnder(db, user),
  spGetAccountPhotos: (params, { db }, user) => accountPhotos(db, user, params),
  spSearchActivityResultAll: (params, { db }, user) => receivedCalls(db, user, params),
  [REPORT_LIST]: (_, __, user) => reportCatalogue(user),
  spGetTransactionTypes: fundTypes,
  spTransactionHistoryInsert: (params, { db }, user) => keepTransaction(params, db, user),
  sp_wb_getAllPOPending: ([, , start, end], { db }) => pendingOrders(db, start, end),
  sp_wb_GetPOItemsToReceive: ([order], { db }) => itemsToReceive(db, Number(order)),
}

const callProcedure = forUsers(({ user, office, keys }) => {
  const name = keys.get('spName') ?? ''
  // Their menu offers reports, of which there are none for them.
  if (name !== REPORT_LIST) refuseCustomers(user)
  if (!Object.hasOwn(procedures, name)) throw new BadRequest(`Unknown procedure: ${name}`)
  const rows = procedures[name]((keys.get('params') ?? '').split('|'), office, user)
  return typeof rows === 'string' ? rows : reply({ table: 'General', serverTime: serverTime(), Result: rows })
})

const MOST_DAYS = 3660

/** The movements of a product in a warehouse over the last days, the oldest first. */
const stockHistory = forUsers(({ user, office, keys }) => {
  refuseCustomers(user)
  const [item, warehouse, days] = (keys.get('params') ?? '').split('|').map(Number)
  if (!(days > 0 && days <= MOST_DAYS)) throw new BadRequest(`The last days are 1 to ${MOST_DAYS}`)
  const since = new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)
  const rows = office.db.all(
    `SELECT cInventoryItemId AS Id, cInventoryItemAdjustTypeId AS tId, cInventoryItemSourceId AS sId, refNumber AS refN,
      cInventoryItemDate AS d,
      quantity AS qty, runningQty AS rqty, packSize AS pk
    FROM cInventoryItem JOIN cItem USING (cItemId) WHERE cItemId = ? AND cWarehouseId = ? AND cInventoryItemDate >= ?
    ORDER BY d, Id`,
    [item, warehouse, since],
  )
  return reply({ table: 'InventoryItemGetLast', serverTime: serverTime(), Result: rows as Row[] })
})

function readPage(keys: Keys) {
  const [number, size] = [Number(keys.get('currentPage')), Number(keys.get('pageSize'))]
  if (!(Number.isInteger(number) && number > 0 && Number.isInteger(size) && size > 0)) {
    throw new BadRequest('A page needs a number and a size')
  }
  return { number, size }
}

/**
 * Answers a download: each of its sets with what changed since the device's last synchronisation. Empty sets are left
 * out, but for the main one, which tells the time.
 */
const download = (kind: string, { sets, paged, procedure = [''] }: Download) =>
  forUsers(({ user, office, keys }) => {
    // Taken before the rows are read: what changes meanwhile comes again with the next synchronisation.
    const time = serverTime()
    const [, ...names] = procedure
    const params = keys.get('params')?.split('|') ?? []
    const given = (name: (typeof names)[number]) => params[names.indexOf(name)]
    const chosen = (keys.get('accounts') ?? given('accounts') ?? '').split(',').map(Number).filter((id) => id > 0)
    // Chosen accounts come with all that there is of them.
    const since = chosen.length ? 0 : readSince(keys.get('lastSync') ?? given('date'))
    const page = paged ? readPage(keys) : undefined

    const documents: SetDocument[] = []
    for (const table of sets) {
      const isPaged = table === paged
      if (page && page.number > 1 && !isPaged) continue
      const set = user.company.lacks?.includes(kind) ? undefined : resultSets[table]
      const { rows, remaining } = set
        ? changedRows(office.db, set, { since, user, chosen, page: isPaged ? page : undefined })
        : { rows: [], remaining: 0 }
      documents.push({
        table,
        serverTime: time,
        ...(isPaged && page ? { LastPageNumber: page.number, RemainingRecords: remaining } : {}),
        ...(chosen.length ? { noReset: 1 } : {}),
        Result: rows,
      })
    }
    const main = sets.includes(kind) ? kind : sets[0]
    return reply(...documents.filter(({ table, Result }) => Result?.length || table === main))
  })

const upload = forUsers(({ user, office: { db, refusedRecord: refused }, keys, body }) =>
  receive({ db, user, name: keys.get('table')!, keys, body: body.content.toString('utf8'), refused }))

const fulfill = forUsers(({ user, office, keys, body }) => {
  refuseCustomers(user)
  return fulfillOrders(office.db, user, keys, readDocument(body.content.toString('utf8')))
})

const uploadPhoto = (isTask: boolean) => forUsers(async ({ user, office, keys, body }) => {
  await keepPhoto(office.db, user, { isTask, keys, body })
  return reply({ Result: [] })
})

const sendEmail = forUsers(({ user, office, keys, body }) => keepMail(office.db, user, keys, body))

/** Every request kind that the web service knows, by the value of its field "table". */
export const requests: Record<string, Handler> = {
  cfg: companyConfiguration,
  cUserConfig: userConfiguration,
  resetpwd: changePassword,
  General: callProcedure,
  spGetChatContacts: callProcedure,
  sendNotification: (_, keys) => keepNotice(keys),
  activityResultAll: callProcedure,
  EmployeeOrgTree: callProcedure,
  cKelbrant: callProcedure,
  cPO: callProcedure,
  cPOItems: callProcedure,
  InventoryItemGetLast: stockHistory,
  ...Object.fromEntries(Object.entries(downloads).map(([kind, sets]) => [kind, download(kind, sets)])),
  fufillOrder: fulfill,
  sendEmail,
  uploadFile: (office, keys, body) =>
    (isScreen(keys) ? keepScreen(keys, body) : uploadPhoto(false)(office, keys, body)),
  uploadTaskFile: uploadPhoto(true),
  ...Object.fromEntries(Object.keys(uploadKinds).map((kind) => [kind, upload])),
}

/** How the office says no to a request kind. */
export const refusal = (kind: string) =>
  kind === 'cfg' ? reply({ TotalRecords: 0, Result: [] }) : refusedLogin('The office refuses this request.')
