import { iZOR } from '../../database/iZOR'
import { isOpenInvoice, openAmount } from '../../database/openInvoices'
import { DBScript } from '../../framework/dataAccess'
import { syncRun } from '../syncRun'

const ADDRESS_FIELDS = [
  'name', 'contact', 'address', 'address2', 'city', 'state', 'zipCode', 'country', 'phone', 'email',
]
const billingBlock = ADDRESS_FIELDS.join(" || '|' || ")

/** One client prints its customers' billing address, which is the parent account's where there is one. */
const billingTexts = [
  `UPDATE cAccount SET miscText = (SELECT ${billingBlock} FROM cAccount parent
    WHERE parent.cAccountId = cAccount.parentId) WHERE parentId > 0`,
  `UPDATE cAccount SET miscText = ${billingBlock} WHERE parentId = 0 OR miscText IS NULL`,
  `UPDATE cAccount SET email = (SELECT parent.email FROM cAccount parent WHERE parent.cAccountId = cAccount.parentId)
    WHERE (parentId > 0 AND email = '') OR email IS NULL`,
]

/** Summed up before they are spread: there is no index by which each customer could look for their invoices. */
const balances = [
  'UPDATE cAccount SET balance = NULL',
  `UPDATE cAccount SET balance = total FROM (
    SELECT cAccountId AS debtor, sum(${openAmount}) AS total FROM cInvoice
    WHERE ${isOpenInvoice} GROUP BY cAccountId)
    WHERE cAccountId = debtor`,
]

const manufacturer = '(SELECT name FROM cAccount WHERE cAccountId = cItem.manufacturerId LIMIT 1)'
/** Most have the right name already, and rows are dear to write. */
const manufacturers = `UPDATE cItem SET manufacturer = ${manufacturer} WHERE manufacturer IS NOT ${manufacturer}`

/** A product that is stored anew has lost its picture. What lies here bears its number as its name. */
const pictures = [
  'UPDATE cItem SET imageName = NULL',
  `UPDATE cItem SET imageName = nameFile FROM cItemFileXref JOIN cFile ON cFile.cFileId = cItemFileXref.cFileId
    WHERE cItemFileXref.cItemId = cItem.cItemId AND isPrimary = 1 AND cItemFileXref.active = 1 AND cFile.active = 1
    AND nameFile LIKE cFile.cFileId || '.%'`,
]

/** Columns that follow from what was downloaded. */
export async function deriveColumns(): Promise<void> {
  const script = new DBScript()
  if (syncRun.updatedItems || syncRun.changedCustomers) script.addStatement(manufacturers)
  if (syncRun.changedCustomers) {
    if (iZOR.isMorv()) script.addStatements(billingTexts)
    else if (iZOR.syncOpenInvoices()) script.addStatements(balances)
  }
  if (iZOR.UpdatedCatalog()) script.addStatements(pictures)
  await script.executeSetDataScript()
}
