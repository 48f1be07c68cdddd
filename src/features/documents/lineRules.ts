/*
 * Gathers a company setting and two iZOR switches into one LineRules object, asking for them anew
 * at each call.
 */
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import type { LineRules } from './totals'

export const lineRules = (): LineRules => ({
  multiplyQtyByWeight: bGetSetting('MultiplyQtyByWeight'),
  showInCases: iZOR.showInCases(),
  showReasonCodes: iZOR.showReasonCodes(),
})
