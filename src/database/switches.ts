import { config } from '../config'
import { isBOJ, isMerchandising, isQEL, isYUT } from '../framework/environment'
import { Lang } from '../lang/lang'
import { documentType, MAIN_WAREHOUSE } from './documentCodes'
import { hasData } from './officeData'
import { bGetSetting, GetSetting, isCompanyOf, SaveSetting } from './settings'

/** On when the setting of this name is exactly "true". */
const plain = {
  showScanManufacturer: 'ShowScanManufacturer',
  showActivitySuggestedOrder: 'ShowActivitySuggestedOrder',
  showActivityInvoice: 'ShowActivityInvoice',
  showActivityOrder: 'ShowActivityOrder',
  showActivityEOrder: 'ShowActivityEOrder',
  showActivityCredit: 'ShowActivityCredit',
  showActivityAuthGrid: 'ShowActivityAuthGrid',
  showActivityTimeSheet: 'ShowActivityTimeSheet',
  showActivityScanQty: 'ShowActivityScanQty',
  showEntryDist: 'ShowEntryDist',
  showRatingFilter: 'ShowRatingFilter',
  allowClosedActivityEdit: 'AllowClosedActivityEdit',
  showCustomerFreq: 'ShowCustomerFreq',
  showCustomScnFilter: 'ShowCustomScnFilter',
  showRefNumber: 'EnableRefNumber',
  enableTax1: 'EnableTax1',
  showCustomerGroupItemsOnly: 'ShowCustomerGroupItemsOnly',
  searchBoxesCodes: 'SearchBoxesCodes',
  showMinPriceLevels: 'ShowMinPriceLevels',
  checkMinPrice: 'CheckMinPrice',
  showDiscount: 'ShowDiscount',
  showDiscountLevels: 'ShowDiscountLevels',
  showLastPrice: 'ShowLastPrice',
  showReasonCodes: 'ShowReasonCodes',
  showGrossWeight: 'ShowGrossWeight',
  orderShowWeightCol: 'OrderShowWeightCol',
  orderUpdateItemName: 'OrderUpdateItemName',
  orderShowTemplate: 'OrderShowTemplate',
  creditDefaultUnits: 'CreditDefaultUnits',
  allowUnitSale: 'AllowUnitSale',
  CreditMiscShowDate: 'CreditMiscShowDate',
  createQuote: 'CreateQuote',
  createRMA: 'CreateRMA',
  clockInRequired: 'ClockInRequired',
  forceStockCheck: 'ForceStockCheck',
  orderPrintCodes: 'OrderPrintCodes',
  orderPrintUPCCodes: 'OrderPrintUPCCodes',
  orderPrintPriceCol: 'OrderPrintPriceCol',
  orderPrintMSRPProfit: 'OrderPrintMSRPProfit',
  orderPrintCustomFields: 'OrderPrintCustomFields',
  laminteShowUM: 'LaminteShowUM',
  laminteShowCode: 'LaminteShowCode',
  laminteShowMSRP: 'LaminteShowMSRP',
  showIRICalc: 'ShowIRICalc',
  ShowPresentations: 'ShowPresentations',
  showPickUPCCode: 'showPickUPCCode',
} as const

/** Whole numbers with what an empty setting means. */
const wholeNumbers = {
  defaultCreditType: ['DefaultCreditType', 4],
  showActivityNewOrderIconAction: ['ShowActivityNewOrderIconAction', 2],
  callTimeAlertMinutes: ['CallTimeAlertMinutes', 0],
} as const

/** What the user holds of the company's money, or owes it, as the office knows it. */
const amounts = {
  DeficitBalance: 'DeficitBalance',
  ReimbursePayment: 'ReimbursePayment',
  CashOnHand: 'CashOnHand',
  CarFund: 'CarFund',
} as const

export const fundSettings: string[] = Object.values(amounts)

const texts = {
  getExcludedRatings: 'ExcludedRatings',
  taxRate: 'TaxRate',
  tax1Name: 'Tax1Name',
  getScanAuditId: 'ScanAuditId',
  getSurveyAuditId: 'SurveyAuditId',
  getScanStatusQuestionId: 'ScanStatusQuestionId',
} as const

const { morv, tulk, kivGrocery, kivCStore, kivAgenda, kivRetailGrid, vandrel, cases } = config.accounts
const {
  creditSearchAsOrder, skipVendorPricing, creditParentItemsOnly, unitOfSaleLabel, hideCatalogPrices,
} = config.accounts
const { markPendingNS, remindCreditMemo, allowContractWithoutNumber } = config.accounts

/** On for the companies of the list. */
const byAccount = {
  /** Morv sells abroad: customers are billed at another address and pay by card, and documents are kept short. */
  isMorv: morv,
  /** Tulk handles and prices suggested orders like invoices, and credits by the codes of chains. */
  isTulk: tulk,
  /** KIV's grocery stores count a second value on every scan. */
  isKIVGrocery: kivGrocery,
  /** Racks count what is out of stock and what has no tag. */
  ShowISOS: config.accounts.rackCounters,
  /** KIV's convenience stores restock by rules of their own. */
  isKIVCStore: kivCStore,
  /** A product that is added again always joins its line, also from a sale to a return. */
  checkAllItemsDups: kivCStore.slice(0, 1),
  /** Tasks are called agendas. */
  isTaskAgenda: kivAgenda,
  /** Visits show no tasks. */
  hideCallTasksTab: config.accounts.withoutVisitTasks,
  /** Lines of a scan can be marked as pending. */
  showMarkPendingIS: kivRetailGrid,
  /** The same as not scanned. */
  showMarkPendingNS: markPendingNS,
  /** An invoice with exchanged goods asks for its credit memo. */
  remindCreditMemo,
  /** Contracts are signed although their numbers have run out. */
  allowContractWithoutNumber,
  /** The list of all lines is titled with the customer. */
  showOrderCustomerTitle: vandrel,
  /** Nobody types a price below the third tier. */
  tierPrice3Check: vandrel.slice(1),
  /** Quantities are counted in cases only. */
  showInCases: cases,
  /** Credits offer the products that orders do. */
  creditSearchAsOrder,
  /** Vendors neither limit nor price what a document finds. */
  skipVendorPricing,
  /** Credits offer no variants of a product. */
  creditParentItemsOnly,
  /** The pack size is called "Unit Of Sale". */
  unitOfSaleLabel,
  /** Pictures and sheets of products are shown to customers, and name no prices. */
  hideCatalogPrices,
  ...config.orderAccounts,
}

/** Each scanner's setting; a given value is saved first. */
const scanners = [
  'EnableScannerBT', 'EnableScannerBT2', 'EnableScannerSO', 'EnableScannerCam', 'EnableScannerLP', 'EnableScannerKS',
] as const
type Scanner = (typeof scanners)[number]

/** Keeps what its table says of each name. */
type Accessors<Table, Value> = { [Name in keyof Table]: () => Value }

function accessors<Table extends object, Value>(table: Table, read: (row: never) => Value): Accessors<Table, Value> {
  const entries = Object.entries(table).map(([name, row]) => [name, () => read(row as never)])
  return Object.fromEntries(entries) as Accessors<Table, Value>
}

const emptyOrTrue = (key: string): boolean => ['', 'true'].includes(GetSetting(key))

function scannerSetting(key: Scanner): (value?: unknown) => boolean {
  return (value) => {
    if (value !== undefined) void SaveSetting(key, value)
    return bGetSetting(key)
  }
}

const roles = (list = GetSetting('UserRoles')): string[] => list.split(',')
const INVENTORY_MANAGERS = ['1', '3', '4', '9', '11']
const [WAREHOUSE_MANAGER, CUSTOMER, MANUFACTURER] = ['4', '7', '17']

/** Documents that move stock: invoices, purchases, transfers and counts. */
const STOCK_DOCUMENTS: number[] = [
  documentType.invoice, documentType.purchase, documentType.transferSale, documentType.transferSwap,
  documentType.physicalCount, documentType.transferReimburse, documentType.transferFree,
]

/** Whether a user may edit prices stays so for the whole run, whatever their next login changes. */
let updatePrices: { user: string; areAllowed: boolean } | undefined

function UpdatePrices(): boolean {
  const user = `${GetSetting('cAccountId')} ${GetSetting('userId')}`
  if (updatePrices?.user !== user) updatePrices = { user, areAllowed: bGetSetting('OrderUpdatePrices') }
  return updatePrices.areAllowed
}

/** Some offices write 0 for none. */
const warehouse = (key: string) => (): number => Number.parseInt(GetSetting(key), 10) || MAIN_WAREHOUSE

const withOwnRule = {
  getWarehouseId: warehouse('WarehouseId'),
  getWarehouse2Id: warehouse('Warehouse2Id'),
  keepInventory: (OrderTypeId?: number): boolean =>
    bGetSetting('KeepInventory') && (OrderTypeId === undefined || STOCK_DOCUMENTS.includes(OrderTypeId)),
  showTotals: (): boolean => GetSetting('showTotals') !== 'false',
  /** The stock is what a warehouse works with. */
  showInventory: (): boolean => bGetSetting('ShowInventory') || isYUT,
  enableOrders: (): boolean => !isYUT && GetSetting('EnableOrders') !== 'false',
  AutoSaveActivities: (): boolean => GetSetting('AutoSaveActivities') !== 'false',
  CreditMemoEnabled: (): boolean => emptyOrTrue('CreditMemoEnabled'),
  CreditsEnabled: (): boolean => emptyOrTrue('CreditsEnabled'),
  hideProfit: (): boolean => !bGetSetting('ShowProfit'),
  CreateCameraActivity: (): boolean => bGetSetting('CreateCameraActivity') || isMerchandising(),
  createInvoices: (): boolean => bGetSetting('CreateInvoices') || bGetSetting('CreateInvoiceFromOrder'),
  activityShowNewOrderIcon: (): boolean => bGetSetting('ShowActivityNewOrderIcon') && !isBOJ,
  showCatMinPrice: (): boolean => bGetSetting('ShowCatMinPrice') && bGetSetting('CheckMinPrice'),
  GPSEnabled: (): boolean => bGetSetting('GPSEnable') && !isYUT,
  syncOpenInvoices: (): boolean => hasData('SyncOpenInvoices'),
  showPriceLevels: (): boolean => bGetSetting('ShowPriceLevels') && hasData('cItemPriceLevel'),
  EnableScanner: (): boolean => scanners.some(bGetSetting),
  UpdatePrices,

  defaultMiscValue: (): string | number => GetSetting('DefaultMiscValue') || -1,
  getOrderPrintSortField: (): string => GetSetting('OrderPrintSortField') || 'itemName',
  defaultVoidRating: (): string => (isBOJ ? '' : GetSetting('DefaultVoidRating')),
  /** `usual` is the phrase of the order screen when none is given. */
  getCustomerPOLabel: (usual: string): string => (isCompanyOf(morv) ? Lang.trans('Customer Ref') : usual),
  getRefNumberLabel: (usual: string): string => usual,

  /** An approver's own list of roles is tested even when it is empty. */
  isInventoryManager: (list?: string): boolean => roles(list).some((role) => INVENTORY_MANAGERS.includes(role)),
  isWarehouseManager: (): boolean => roles().includes(WAREHOUSE_MANAGER),
  isManufacturer: (): boolean => roles().includes(MANUFACTURER),
  isCustomer: (): boolean => roles().includes(CUSTOMER),

  syncTasks: (): boolean => hasData('cTask'),
  showAuthGridPrice: (): boolean => !isCompanyOf(kivRetailGrid),
  /** 1: suggested orders show vendors instead of prices. */
  suggestedOrderTemplate: (): 1 | 2 => {
    const sample = isQEL ? [config.sampleAccount.cAccountId] : []
    return isCompanyOf([...tulk, ...kivCStore.slice(0, 1), ...kivGrocery, ...sample]) ? 1 : 2
  },
}

/** Every switch, default and role test that screens ask for; each reads the settings at every call. */
export const switches = {
  ...accessors(plain, bGetSetting),
  ...accessors(wholeNumbers, ([key, usual]: readonly [string, number]) =>
    Number.parseInt(GetSetting(key) || String(usual), 10)),
  ...accessors(amounts, (key: string) => Number(GetSetting(key))),
  ...accessors(texts, GetSetting),
  ...accessors(byAccount, isCompanyOf),
  ...(Object.fromEntries(scanners.map((key) => [
    key, scannerSetting(key),
  ])) as Record<Scanner, (value?: unknown) => boolean>),
  ...withOwnRule,
}
