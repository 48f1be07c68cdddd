import type { Database } from 'node-sqlite3-wasm'
import type { Company, Settings } from './companies'
import type { Row } from './protocol'
import type { User } from './users'

const MANAGER = '3'
const FIRST_DOCUMENT = 1000

/** What the users of every company may do and see, unless it says otherwise. */
const everybody: Settings = {
  EnableActivities: 'true',
  EnableOrders: 'true',
  CreateInvoices: 'true',
  CreateQuote: 'true',
  CreateRMA: 'true',
  CreditMemoEnabled: 'true',
  CreditsEnabled: 'true',
  CreateNewAccounts: 'true',
  AcceptPayments: 'true',
  KeepInventory: 'true',
  WarehouseId: '1',
  Warehouse2Id: '2',

  ShowChatIcon: 'true',
  ShowMessageIcon: 'true',
  ShowTimeSheetIcon: 'true',
  ShowTaskIcons: 'true',
  ShowIRICalc: 'true',
  ShowPresentations: 'true',

  ShowCustomerFreq: 'true',
  ShowStatusFilter: 'true',
  ShowCustomScnFilter: 'true',
  ShowBalance: 'true',
  ShowInventory: 'true',
  ShowInactiveItems: 'true',
  ShowUnitPrice: 'true',
  ShowActivityOrder: 'true',
  ShowActivityInvoice: 'true',
  ShowActivityCredit: 'true',
  ShowActivitySuggestedOrder: 'true',
  ShowActivityTimeSheet: 'true',
  ShowActivityEOrder: 'true',
  ShowActivityAuthGrid: 'true',
  ShowActivityScanQty: 'true',
  ShowActivityNewOrderIcon: 'true',
  /** Invoices follow from scans: a visit's list offers orders, and for an invoice it leads to the scan. */
  ShowActivityNewOrderIconAction: '2',
  ShowRatingFilter: 'true',
  ShowEntryDist: 'true',
  /** What auditors ask of products, and of those that they find otherwise than the last visit. */
  ScanAuditId: '1',
  ScanStatusQuestionId: '1',
  CallTimeAlertMinutes: '45',
  GPSEnable: 'true',
  AutoSaveActivities: 'true',
  TaskPrefix: 'T',

  SyncProductCatalog: 'true',
  SyncOpenInvoices: 'true',
  OrderShowTemplate: 'true',
  OrderDistributorShow: 'true',
  OrderUpdatePrices: 'true',
  AllowOrderDiscount: 'true',
  AutoApplySpecials: 'true',
  /** A scanner that types: any keyboard can play it. */
  EnableScannerBT: 'true',
  UPCAutoAddOne: 'true',
  EnableEMail: 'true',

  OrderNotice: 'Please check the goods at once. They remain our property until they are paid in full.',

  EnableTax1: 'true',
  Tax1Name: 'VAT',
  TaxRate: '2.6',
}

/** Managers have no van. */
const ofVans = ['WarehouseId', 'Warehouse2Id', 'CheckInventory', 'EnableScannerBT', 'UPCAutoAddOne']
const ofCustomers = [
  'EnableOrders', 'CreateQuote', 'ShowUnitPrice', 'OrderShowTemplate', 'AutoApplySpecials', 'EnableTax1', 'Tax1Name',
  'TaxRate', 'MultiplyQtyByWeight', 'currencySymbol', 'DateFormat',
]

/** Offices leave out what a user has no use for. */
function isNamedFor({ roles, cAccountId }: User, name: string): boolean {
  if (cAccountId) return ofCustomers.includes(name)
  return roles !== MANAGER || !ofVans.includes(name)
}

/** The highest number that the user's devices gave a document: a new device goes on behind it. */
function lastDocument(db: Database, { userId }: User): number {
  const highest = db.get("SELECT max(deviceId) AS id FROM received WHERE kind = 'newOrder' AND userId = ?", [userId])
  return Math.max(FIRST_DOCUMENT, Number(highest?.id))
}

/** As it stands on documents. */
const nameOf = (db: Database, { cContactId }: User): string =>
  String(db.get('SELECT name FROM cAccount WHERE cContactId = ?', [cContactId])?.name ?? '')

/** What a company says of a setting: what its users' devices do, the office reckons with as well. */
export const settingOf = ({ settings }: Company, name: string): string => settings[name] ?? everybody[name] ?? ''

/** The name and value pairs that a login sends. */
export function settingsOf(db: Database, user: User): Row[] {
  const own = {
    UserRoles: user.roles, userIdTask: String(user.userId), cUserDBId: '1', cUserDBIdTask: '1',
    cContactIdTask: String(user.cContactId), SalesRepName: nameOf(db, user),
    OrderCustomReqNumberLastId: String(lastDocument(db, user)),
  }
  const named = Object.entries({ ...everybody, ...user.company.settings }).filter(([name]) => isNamedFor(user, name))
  return [...named, ...Object.entries(own)].map(([n, p]) => ({ n, p }))
}
