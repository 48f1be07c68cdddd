import { config } from '../config'
import { isBOJ, isLintorPM, isMerchandising, isYUT, isZOR } from '../framework/environment'
import { bGetSetting, isCompanyOf } from './settings'

interface Fetched {
  /** In which editions, for which companies. */
  by?: () => boolean
  /** Settings that need them: they come once one of these is on. */
  needs?: string[]
  /** Where they come without these settings. */
  always?: () => boolean
}

const sells = (): boolean => !isBOJ

/**
 * Which of the office's data a device fetches, by the key of their download; what isn't listed, all do. The
 * synchronisation goes by it, and a rule that needs such data asks here first: where they never come, it doesn't apply.
 * The query can't tell, since an empty table answers "nothing" instead of failing.
 */
const fetched = {
  /** What customers usually buy, and what a chain has agreed for its shops. */
  CustomerTemplate: { by: sells, needs: ['OrderShowTemplate', 'ShowReasonCodes'] },
  cTaxRate: { needs: ['EnableTax1'] },
  /** To auditors, the office says what a customer owes in all. */
  SyncOpenInvoices: { by: sells, needs: ['SyncOpenInvoices'] },
  /** Those of groups and specials as well. */
  CustomerPrice: { by: sells },
  /** Customers commit to what a vendor sells, and e-orders go to one. */
  ItemVendor: { by: () => isMerchandising() || isYUT },
  /** The movements of stock. */
  InventoryItem: { by: sells, needs: ['KeepInventory'], always: () => isYUT },
  cItemSalesHistory: { by: () => isYUT },
  cItemPriceLevel: { by: () => isZOR },
  cRMAItem: { needs: ['CreateRMA'] },
  Activity: { by: isMerchandising },
  ActivityGrid: { by: () => isMerchandising() && !isBOJ },
  cContract: { by: () => isMerchandising() && isCompanyOf(config.accounts.contracts) },
  cItemPromoCal: { by: () => isMerchandising() && isCompanyOf(config.accounts.kivGrocery) },
  cTask: {
    by: isMerchandising, needs: ['ShowTaskIcons'],
    always: () => isBOJ || isLintorPM || isCompanyOf(config.accounts.tasks),
  },
  cAudit: { by: () => isBOJ },
  Messages: { by: () => !isBOJ },
} satisfies Record<string, Fetched>

/**
 * What an amount is made of, as far as a device fetches it: without them, documents would cost something else. Without
 * the movements of stock, their products wouldn't be found.
 */
export const ofAmounts = [
  'Customers', 'Products', 'CustomerPrice', 'cItemPriceLevel', 'CustomerTemplate', 'ItemVendor', 'cTaxRate',
  'InventoryItem',
]

export type OfficeData = keyof typeof fetched

const entries = Object.entries<Fetched>(fetched) as [OfficeData, Fetched][]

const isMeant = ({ by }: Fetched): boolean => by?.() ?? true

export function hasData(data: OfficeData): boolean {
  const { needs, always }: Fetched = fetched[data]
  return isMeant(fetched[data]) && (!needs || needs.some(bGetSetting) || !!always?.())
}

/** Whether they come and go with the settings. */
export function isSwitched(data: OfficeData): boolean {
  const { needs, always }: Fetched = fetched[data]
  return isMeant(fetched[data]) && !!needs && !always?.()
}

/** The same for the key of any download. */
export const isFetched = (download: string): boolean =>
  !Object.hasOwn(fetched, download) || hasData(download as OfficeData)

/** The data that a setting needs, by its name. */
export const neededBy = Object.fromEntries(
  entries.flatMap(([data, { needs = [] }]) => needs.map((setting) => [setting, data])),
) as Record<string, OfficeData>
