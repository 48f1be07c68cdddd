import type { Row } from './protocol'
import type { User } from './users'

/** What every user of the sample company may do and see. */
const everybody = {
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
  CallTimeAlertMinutes: '45',
  AutoSaveActivities: 'true',

  SyncProductCatalog: 'true',
  SyncOpenInvoices: 'true',
  OrderShowTemplate: 'true',
  OrderUpdatePrices: 'true',
  AllowOrderDiscount: 'true',
  AutoApplySpecials: 'true',
  /** A scanner that types: any keyboard can play it. */
  EnableScannerBT: 'true',
  UPCAutoAddOne: 'true',
  EnableEMail: 'true',
  OrderCustomReqNumberLastId: '1000',

  EnableTax1: 'true',
  Tax1Name: 'VAT',
  TaxRate: '2.6',
}

/** The name and value pairs that a login sends. */
export function settingsOf({ userId, roles }: User): Row[] {
  const own = { UserRoles: roles, userIdTask: String(userId), cUserDBId: '1', cUserDBIdTask: '1' }
  return Object.entries({ ...everybody, ...own }).map(([n, p]) => ({ n, p }))
}
