import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'

export const I450 = 'i450'
export const AIR_PRINT = 'AirPrint'

/** Spelt like this in every stored database. */
export const printerAddress = (): string => GetSetting('PinterIpAddress')
export const printerName = (): string => GetSetting('PinterName')

/** What the company has on its lines, and how much room the paper has. Read for each print. */
export function printRules() {
  const isFullSize = printerAddress() === AIR_PRINT
  const showsUpc = iZOR.orderPrintUPCCodes()
  return {
    isFullSize,
    scale: GetSetting('PrinterType') === '3' ? 1.5 : 1,
    showsUpc,
    showsPriceColumn: !showsUpc && (iZOR.orderPrintPriceCol() || isFullSize),
    showsCodes: iZOR.orderPrintCodes(),
    showsWeight: iZOR.orderShowWeightCol(),
    showsProfit: iZOR.orderPrintMSRPProfit(),
    showsCases: iZOR.showInCases(),
    showsDiscountPercent: iZOR.isMorv(),
    /** What the company calls the free text of a line, where it is printed. */
    miscName: bGetSetting('PDAMiscFieldNamePrint') ? GetSetting('PDAMiscFieldName') : undefined,
    discountName: Lang.trans(iZOR.showAdjustmentLabel() ? 'Adjustment' : iZOR.isMorv() ? 'Discount' : 'Promotion'),
  }
}

export type PrintRules = ReturnType<typeof printRules>
